import type { Router } from '@angular/router';

export const collectionUrl = '/tab/brand-list';

/** A URL of the router without its query, fragment and matrix parameters. */
export const pathOf = (url: string): string => url.split(/[?#;]/)[0]!;

/** Whether the navigation under way replaces the page's entry in the history. A step back has the same option set. */
export const isReplacing = (router: Router): boolean => {
  const navigation = router.currentNavigation();
  return navigation?.trigger === 'imperative' && !!navigation.extras.replaceUrl;
};
