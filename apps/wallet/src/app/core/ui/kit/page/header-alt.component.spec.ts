import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { Subject } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { NavigationService } from '../../../platform/navigation.service';
import { StatusBarService } from '../../../platform/status-bar.service';
import { HeaderAltComponent } from './header-alt.component';

it('makes the status bar fit it each time its page is shown, also on a return', async () => {
  const isShown = new Subject<boolean>();
  const changeStatusBar = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService(),
      { provide: NavigationService, useValue: { isShown: () => isShown } },
      { provide: StatusBarService, useValue: { changeStatusBar } },
    ],
  });
  const fixture = TestBed.createComponent(HeaderAltComponent);
  fixture.componentRef.setInput('title', 'Notifications');
  await fixture.whenStable();

  for (const shown of [true, false, true]) isShown.next(shown);
  expect(changeStatusBar.mock.calls).toEqual([['blackText'], ['blackText']]);
});
