// Named re-exports, so that the lazily loaded client is tree-shaken to a third of its size.
export {
  browserTracingIntegration,
  captureException,
  captureMessage,
  getDefaultIntegrations,
  init,
  makeFetchTransport,
  setTags,
} from '@sentry/angular';
