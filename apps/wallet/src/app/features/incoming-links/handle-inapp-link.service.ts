import { Location } from '@angular/common';
import { Injectable, inject } from '@angular/core';
import { Router, type Routes } from '@angular/router';
import { parseUrl } from '../../core/helpers/parse-url';

/** Pages without a way back, and one that would show the link's own picture as a part of the wallet. */
const notForLinks = ['demo', 'digit-print', 'face-id', 'share-photo'];

/** The whole path: brands have pages such as "/authenticity". */
const isPinPage = /^\/auth\/?([?#]|$)/;

/** Recognises links to the app's own pages. */
@Injectable({ providedIn: 'root' })
export class HandleInappLinkService {
  private readonly router = inject(Router);
  private allPaths?: string[];

  /** The paths of all leaf routes, with their parameters unresolved (`:id`). */
  getAllParentPath(): string[] {
    // Computed lazily: the route table imports guards that inject this service.
    return (this.allPaths ??= this.findRecursively(this.router.config, ''));
  }

  isInAppLink(link: string): boolean {
    const afterHost = link.replace(/^https?:\/\/[^/]*/i, ''); // a brand's host can begin with "auth."
    return this.getAllParentPath().some((path) =>
      path === '/auth' ? isPinPage.test(afterHost) : afterHost.includes(path),
    );
  }

  /** Whether the link's path begins with one of the app's. "/table/5" holds "/tab", but names no page. */
  leadsToPage(link: string): boolean {
    const firstSegment = (path?: string): string | undefined => path?.match(/^\/([^/:]+)/)?.[1];
    const wanted = firstSegment(parseUrl(link)?.pathname);
    if (!wanted || notForLinks.includes(wanted)) return false;
    return this.getAllParentPath().some((path) => firstSegment(path) === wanted);
  }

  /** Path and query of an absolute link. The router knows no page whose path ends with a slash. */
  extractInAppLink(link: string): string {
    const { pathname, search } = new URL(link);
    return Location.stripTrailingSlash(pathname + search);
  }

  private findRecursively(routes: Routes, parent: string): string[] {
    return routes.flatMap(({ path, children }) => {
      const full = path ? `${parent}/${path}` : parent;
      if (children?.length) return this.findRecursively(children, full);
      return full ? [full] : [];
    });
  }
}
