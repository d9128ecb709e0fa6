// What the app uses of the error reports' client. Loaded as a whole, the client would be thrice the size.
export {
  browserTracingIntegration,
  captureException,
  captureMessage,
  getDefaultIntegrations,
  init,
  makeFetchTransport,
  setTags,
} from '@sentry/angular';
