// Named re-exports, so that the lazily loaded client is tree-shaken.
export { flush, getUserId, identify, Identify, init, setUserId, track } from '@amplitude/analytics-browser';
