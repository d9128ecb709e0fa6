import { Injectable } from '@angular/core';
import { Subject } from 'rxjs';

/** Carries the pages' wish to hide the tab bar, or to show it again. */
@Injectable({ providedIn: 'root' })
export class TabsService {
  readonly hideTabsMenu = new Subject<boolean>();
}
