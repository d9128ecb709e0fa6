import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { describe, expect, it } from 'vitest';
import { AppVersion, type InstalledVersion } from '../../../core/native/app-version';
import { BrandListPage } from './brand-list.page';

async function show(installed: () => Promise<InstalledVersion>): Promise<string> {
  TestBed.configureTestingModule({
    providers: [provideTranslateService(), { provide: AppVersion, useValue: { installed } }],
  });
  const page = TestBed.createComponent(BrandListPage);
  await page.whenStable();
  return (page.nativeElement as HTMLElement).textContent;
}

describe('BrandListPage', () => {
  it('shows the installed version', async () => {
    expect(await show(async () => ({ version: '1.2.3', build: '45' }))).toMatch(/1\.2\.3.*45/s);
  });

  it('shows the collection all the same when the phone does not tell its version', async () => {
    const text = await show(async () => Promise.reject(new Error('no answer')));

    expect(text).toContain('BrandList.nothingInWallet');
    expect(text).not.toContain('Settings.appVersion');
  });
});
