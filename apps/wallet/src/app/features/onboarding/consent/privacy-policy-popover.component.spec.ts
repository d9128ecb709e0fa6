/*
 * Renders the consent dialog in a modal with the real English texts and uses it as a reader would:
 * it compares the two links, ticks the boxes one at a time and then presses the button. The user
 * service is reduced to a spy, so the test sees exactly what gets stored, and the modal harness
 * tells whether the dialog was dismissed.
 */
import { TestBed } from '@angular/core/testing';
import { TranslateService, provideTranslateService } from '@ngx-translate/core';
import { expect, it, vi } from 'vitest';
import { renderInModal } from '../../../../../test/dialogs';
import english from '../../../../assets/i18n/en-US.json';
import { environment } from '../../../../environments/environment';
import { UserService } from '../../../core/account/user.service';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { PrivacyPolicyPopover } from './privacy-policy-popover.component';

it('leads to both documents, and takes the agreement only to both', async () => {
  const set = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService(),
      { provide: EventLoggerService, useValue: { logScreen: vi.fn() } },
      { provide: UserService, useValue: { hasAgreePrivacyPolicy: { set } } },
    ],
  });
  TestBed.inject(TranslateService).setTranslation('en-US', english);
  TestBed.inject(TranslateService).use('en-US');
  const { fixture, view, dismiss } = await renderInModal(PrivacyPolicyPopover);

  expect([...view.querySelectorAll('a')].map(({ href, target }) => [href, target])).toEqual([
    [environment.userAgreementsLink.default, '_blank'],
    [environment.privacyPoliciesLink.default, '_blank'],
  ]);

  const agree = view.querySelector('ion-button')!;
  // The button is checked before each tick, so it must stay disabled after every tick but the
  // last.
  for (const box of view.querySelectorAll('ion-checkbox')) {
    expect(agree.disabled).toBe(true);
    box.dispatchEvent(new CustomEvent('ionChange', { detail: { checked: true } }));
    // The button changes only with the next change detection, so without this wait the following
    // check would read the old state.
    await fixture.whenStable();
  }
  expect(agree.disabled).toBe(false);
  agree.click();

  expect(set).toHaveBeenCalledExactlyOnceWith(true);
  expect(dismiss).toHaveBeenCalledOnce();
});
