import { Injectable, inject } from '@angular/core';
import { Router, type Routes } from '@angular/router';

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
