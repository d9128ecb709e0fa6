/*
 * Holds a navigation back until the introduction closes, unless the user service says that it was
 * finished before. Navigations that arrive while it is open wait for the same promise. The status
 * is not read again after the close.
 */
import { Injectable, inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { UserService } from '../../core/account/user.service';
import { Dialogs } from '../../core/ui/dialogs';

/** Shows the introduction until the user has finished it once. */
@Injectable({ providedIn: 'root' })
export class HasOnboardedGuard {
  private readonly dialogs = inject(Dialogs);
  private readonly user = inject(UserService);
  private onBoardedModal?: Promise<void>;

  canActivate(): Promise<true> {
    return this.hasOnboarded();
  }

  async hasOnboarded(): Promise<true> {
    if (!(await firstValueFrom(this.user.hasOnboarded()))) {
      // Check and assignment happen with no await between them, so two calls can't both open a
      // modal. Clearing the field afterwards, also on failure, allows a new attempt.
      this.onBoardedModal ??= this.presentModalAndWait().finally(() => (this.onBoardedModal = undefined));
      await this.onBoardedModal;
    }
    return true;
  }

  async presentModalAndWait(): Promise<void> {
    const { IntroPage } = await import('./intro/intro.page');
    await this.dialogs.modal(IntroPage, {
      cssClass: 'modal--full_screen modal--dark',
      staysOpen: true,
      resolveEarly: true,
    });
  }
}
