import { Injectable, inject, type Provider } from '@angular/core';
import { Router } from '@angular/router';
import { pathOf } from '../platform/app-urls';
import { Dialogs } from './dialogs';

@Injectable()
class PageDialogs extends Dialogs {
  private readonly path = pathOf(inject(Router).url);

  protected override page(): string {
    return this.path;
  }
}

/**
 * For the providers of a page that reads something, or asks for the PIN, before it opens a dialog. If the user has left
 * the page by then, the dialog does not open: Ionic keeps left pages alive.
 */
export const pageDialogs: Provider = { provide: Dialogs, useClass: PageDialogs };
