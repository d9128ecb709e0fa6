import { Injectable } from '@angular/core';

/** Hooks that a host app may set for analytics and for opening links. They do nothing by default. */
@Injectable({ providedIn: 'root' })
export class CommonService {
  logScreen: (name: string) => void = () => undefined;
  logEvent: (name: string, params: Record<string, unknown>) => void = () => undefined;
  openBrowser: (url: string) => void = () => undefined;
}
