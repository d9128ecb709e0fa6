import { Injectable } from '@angular/core';

/** What a host may put in place to follow what these components do; without it nothing is recorded or opened. */
@Injectable({ providedIn: 'root' })
export class CommonService {
  logScreen: (name: string) => void = () => undefined;
  logEvent: (name: string, params: Record<string, unknown>) => void = () => undefined;
  openBrowser: (url: string) => void = () => undefined;
}
