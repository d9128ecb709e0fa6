import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { expect, it, vi } from 'vitest';
import { Clipboard } from '../../native/clipboard';
import { CopyIconComponent } from './copy-icon.component';

it('says that the text is copied once the clipboard has it', async () => {
  let finish!: () => void;
  const copy = vi.fn(() => new Promise<void>((resolve) => (finish = resolve)));
  const show = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService(),
      { provide: Clipboard, useValue: { copy } },
      { provide: ToasterService, useValue: { show } },
    ],
  });
  const fixture = TestBed.createComponent(CopyIconComponent);
  fixture.componentRef.setInput('text', 'abc');
  await fixture.whenStable();

  (fixture.nativeElement as HTMLElement).querySelector('button')!.click();
  expect(copy).toHaveBeenCalledExactlyOnceWith('abc');
  await fixture.whenStable();
  expect(show).not.toHaveBeenCalled();

  finish();
  await vi.waitFor(() => expect(show).toHaveBeenCalledWith({ message: 'Settings.copyToClipboard', duration: 2000 }));
});
