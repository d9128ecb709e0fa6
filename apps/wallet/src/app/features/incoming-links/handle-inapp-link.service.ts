import { Injectable, inject } from '@angular/core';
import { Router, type Routes } from '@angular/router';
import { parseUrl } from '../../core/helpers/parse-url';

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
    return this.getAllParentPath().some((path) => link.includes(path));
  }

  /** Whether the link's path begins with one of the app's. "/table/5" holds "/tab", but names no page. */
  leadsToPage(link: string): boolean {
    const firstSegment = (path?: string): string | undefined => path?.match(/^\/([^/:]+)/)?.[1];
    const wanted = firstSegment(parseUrl(link)?.pathname);
    return wanted !== undefined && this.getAllParentPath().some((path) => firstSegment(path) === wanted);
  }

  /** Path and query of an absolute link. */
  extractInAppLink(link: string): string {
    const { pathname, search } = new URL(link);
    return pathname + search;
  }

  private findRecursively(routes: Routes, parent: string): string[] {
    return routes.flatMap(({ path, children }) => {
      const full = path ? `${parent}/${path}` : parent;
      if (children) return this.findRecursively(children, full);
      return path ? [full] : [];
    });
  }
}
