import { Injectable } from '@angular/core';
import { Subject } from 'rxjs';

/** Lets pages hide and show the tab bar. */
@Injectable({ providedIn: 'root' })
export class TabsService {
  private readonly requests = new Subject<boolean>();

  /** True asks to hide the tab bar. Earlier requests are not replayed. */
  readonly hideTabsMenu = this.requests.asObservable();

  setHidden(isHidden: boolean): void {
    this.requests.next(isHidden);
  }
}
