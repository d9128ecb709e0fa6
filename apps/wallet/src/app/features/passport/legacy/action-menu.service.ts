import { Injectable } from '@angular/core';

/** The owner's menu of the legacy passport, and what each of its entries does. */
@Injectable()
export class ActionMenuService {
  async onClickMore(_tap: Event): Promise<void> {
    // Not built yet.
  }
}
