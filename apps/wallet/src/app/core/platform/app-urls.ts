import type { Router } from '@angular/router';

export const collectionUrl = '/tab/brand-list';
export const badgeListUrl = `${collectionUrl}/poap-nft-list`;
/** Takes a badge's token id as its next segment. */
export const badgeUrl = `${collectionUrl}/poap-detail`;
/** Takes a certificate's network and its id as its next segments. */
export const passportUrl = `${collectionUrl}/product-detail`;

/** The `info` of a navigation whose page has the collection before it, whatever was shown until then. */
export const followsCollection = 'followsCollection';

/** The `info` of a navigation to a passport that could not be read in time. It opens without another loader. */
export const followsWait = 'followsWait';

/** The `info` of a navigation by a button of the manual backup, to the page that shows the wallet's words. */
export const showsWords = 'showsWords';

/** A URL of the router without its query, fragment and matrix parameters. */
export const pathOf = (url: string): string => url.split(/[?#;]/)[0]!;

/** Remembers the page that is shown. The returned function tells whether it still is. */
export const rememberPage = (router: Router): (() => boolean) => {
  const path = pathOf(router.url);
  return () => pathOf(router.url) === path;
};

/** Whether the navigation under way replaces the page's entry in the history. A step back has the same option set. */
export const isReplacing = (router: Router): boolean => {
  const navigation = router.currentNavigation();
  return navigation?.trigger === 'imperative' && !!navigation.extras.replaceUrl;
};
