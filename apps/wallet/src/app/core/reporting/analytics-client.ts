// What the app uses of the analytics service's client.
export { flush, getUserId, identify, Identify, init, setUserId, track } from '@amplitude/analytics-browser';
