import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { expect, it, vi } from 'vitest';
import { InAppBrowser } from '../native/in-app-browser';
import { OtherApps, type AppNames } from '../native/other-apps';
import { BrowserService } from './browser.service';

async function setUp(installedPackage?: string) {
  const inApp = vi.fn();
  const system = vi.fn();
  const isInstalled = async ({ androidPackage }: AppNames) => androidPackage === installedPackage;
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService(),
      { provide: InAppBrowser, useValue: { open: inApp } },
      { provide: OtherApps, useValue: { open: system, isInstalled } },
    ],
  });
  const browser = TestBed.inject(BrowserService);
  await new Promise((resolve) => setTimeout(resolve)); // the platform gets ready
  return { browser, inApp, system };
}

it('opens an account in its app where that is installed, else on the web site over the wallet', async () => {
  const { browser, inApp, system } = await setUp('com.twitter.android');

  await browser.openTwitter('norelle');
  await browser.openInstagram('norelle');

  expect(system.mock.calls).toEqual([['twitter://user?screen_name=norelle']]);
  expect(inApp.mock.calls).toEqual([['https://instagram.com/norelle', 'Generic.browserClose']]);
});

it.each([
  ['https://www.youtube.com/watch?v=1', 'https://www.youtube.com/watch?v=1'],
  ['UC123', 'https://youtube.com/channel/UC123'],
  ['https://youtube.com/watch?v=1', 'https://youtube.com/channel/https://youtube.com/watch?v=1'],
])('takes %s for the page %s', async (value, page) => {
  const { browser, system } = await setUp();
  await browser.openYoutube(value);
  expect(system).toHaveBeenCalledWith(page);
});

it('opens no script address, but any other scheme', async () => {
  const { browser, system } = await setUp();
  await browser.openBrowser('javascript:steal()');
  await browser.openBrowserSystem(' DATA:text/html,steal');
  await browser.openBrowser('brandapp://care');
  expect(system.mock.calls).toEqual([['brandapp://care']]);
});
