import '@angular/compiler';
import { TestBed } from '@angular/core/testing';
import { BrowserTestingModule, platformBrowserTesting } from '@angular/platform-browser/testing';
import { webcrypto } from 'node:crypto';
import { afterEach } from 'vitest';

Object.defineProperty(globalThis, 'crypto', { value: webcrypto, configurable: true }); // jsdom has no crypto.subtle
document.documentElement.lang = 'en'; // as in index.html
// jsdom has no layout, so no size ever changes.
globalThis.ResizeObserver ??= class {
  observe = () => undefined;
  unobserve = () => undefined;
  disconnect = () => undefined;
};
TestBed.initTestEnvironment(BrowserTestingModule, platformBrowserTesting());
afterEach(() => {
  TestBed.resetTestingModule();
});
