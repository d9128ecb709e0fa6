import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { expect, it, vi } from 'vitest';
import { BackUpWarnModalComponent } from './back-up-warn-modal.component';

it('leads to the backups once it has closed', async () => {
  let closed: () => void = () => undefined;
  const dismiss = () => new Promise<void>((done) => (closed = done));
  const navigateToBackup = vi.fn(async () => undefined);
  TestBed.configureTestingModule({
    providers: [provideTranslateService()],
  });
  const modal = TestBed.createComponent(BackUpWarnModalComponent);
  vi.spyOn(modal.nativeElement as HTMLElement, 'closest').mockReturnValue({ dismiss } as unknown as Element);
  modal.componentRef.setInput('navigateToBackup', navigateToBackup);
  modal.componentRef.setInput('logScreen', () => undefined);
  await modal.whenStable();

  (modal.nativeElement as HTMLElement).querySelector<HTMLElement>('ion-button')!.click();
  await modal.whenStable();
  expect(navigateToBackup).not.toHaveBeenCalled();

  closed();
  await vi.waitFor(() => expect(navigateToBackup).toHaveBeenCalledOnce());
});
