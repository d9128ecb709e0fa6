import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { expect, it, vi } from 'vitest';
import { Clipboard } from '../../native/clipboard';
import { CopyIconComponent } from './copy-icon.component';

it.each([
  ['is copied, once the clipboard has it', true, 'Settings.copyToClipboard'],
  ['could not be copied', false, 'Error.GenericMessage'],
])('says that the text %s', async (_, isCopied, message) => {
  let finish!: () => void;
  const copy = vi.fn(() => new Promise<void>((resolve, reject) => (finish = isCopied ? resolve : reject)));
  const toaster = { show: vi.fn(), toastMessage: vi.fn((message: string) => toaster.show({ message })) };
  vi.spyOn(console, 'warn').mockReturnValue();
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService(),
      { provide: Clipboard, useValue: { copy } },
      { provide: ToasterService, useValue: toaster },
    ],
  });
  const fixture = TestBed.createComponent(CopyIconComponent);
  fixture.componentRef.setInput('text', 'abc');
  await fixture.whenStable();

  (fixture.nativeElement as HTMLElement).querySelector('button')!.click();
  expect(copy).toHaveBeenCalledExactlyOnceWith('abc');
  await fixture.whenStable();
  expect(toaster.show).not.toHaveBeenCalled();

  finish();
  await vi.waitFor(() => expect(toaster.show).toHaveBeenCalledWith(expect.objectContaining({ message })));
});
