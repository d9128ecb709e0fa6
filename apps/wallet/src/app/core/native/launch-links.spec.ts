import { TestBed } from '@angular/core/testing';
import { Capacitor } from '@capacitor/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { LaunchLinks } from './launch-links';

interface Listener {
  event: string;
  tell: () => void;
}

const phone = vi.hoisted(() => ({ listeners: new Set<Listener>(), link: undefined as string | undefined }));
vi.mock('capacitor-branch-deep-links', () => ({
  BranchDeepLinks: {
    addListener: async (event: string, tell: () => void) => {
      const listener = { event, tell };
      phone.listeners.add(listener);
      return { remove: async () => phone.listeners.delete(listener) };
    },
    getLatestReferringParams: async () => ({ referringParams: { '+non_branch_link': phone.link } }),
  },
}));

/** Fires events at once, then lets the app read what it wants to know about them. */
async function report(...events: string[]): Promise<void> {
  for (const name of events) for (const { event, tell } of phone.listeners) if (event === name) tell();
  await new Promise((done) => setTimeout(done));
}

let links: (string | undefined)[];

beforeEach(() => {
  links = [];
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true);
  TestBed.inject(LaunchLinks).$session.subscribe((session) => links.push(session['+non_branch_link']));
});

afterEach(() => {
  vi.restoreAllMocks();
  Object.assign(phone, { listeners: new Set(), link: undefined });
});

it('a link that starts the app on an iPhone is reported, though it comes in a second session', async () => {
  await report('init');
  phone.link = 'wc:7f6e@2';
  await report('init');
  expect(links).toEqual([undefined, 'wc:7f6e@2']);
});

it('a link is reported once when the page has missed both sessions', async () => {
  phone.link = 'wc:7f6e@2';
  await report('init', 'init');
  expect(links).toEqual(['wc:7f6e@2']);
});

it('a link that resumes the app is reported once, even though Android fires an error first', async () => {
  phone.link = 'wc:7f6e@2';
  await report('initError', 'init');
  expect(links).toEqual(['wc:7f6e@2']);
});
