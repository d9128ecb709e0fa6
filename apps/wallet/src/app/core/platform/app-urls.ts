export const collectionUrl = '/tab/brand-list';

/** A URL of the router without its query, fragment and matrix parameters. */
export const pathOf = (url: string): string => url.split(/[?#;]/)[0]!;
