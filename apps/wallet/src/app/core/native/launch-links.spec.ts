import { TestBed } from '@angular/core/testing';
import { Capacitor } from '@capacitor/core';
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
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

vi.mock('@capacitor/app', () => ({
  App: {
    addListener: async (event: string, tell: (value?: unknown) => void) => {
      phone.listeners.add({ event, tell: () => tell({ url: phone.link }) });
      return { remove: async () => undefined };
    },
  },
}));

/** Fires events at once, then lets the app read what it wants to know about them. */
async function report(...events: string[]): Promise<void> {
  for (const name of events) for (const { event, tell } of phone.listeners) if (event === name) tell();
  await new Promise((done) => setTimeout(done));
}

const wakeUp = 'https://www.maker.example/wc';
let links: (string | undefined)[];

beforeEach(() => {
  links = [];
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true);
  const launchLinks = TestBed.inject(LaunchLinks);
  launchLinks.$session.subscribe((session) => links.push(session['+non_branch_link']));
  launchLinks.$ownLink.subscribe((link) => links.push(link));
});

afterEach(() => {
  vi.restoreAllMocks();
  Object.assign(phone, { listeners: new Set(), link: undefined });
});

it('a link that starts the app on an iPhone is reported, though it comes in a second session', async () => {
  await report('init');
  phone.link = wakeUp;
  await report('init');
  expect(links).toEqual([undefined, wakeUp]);
});

it('a link is reported once when the page has missed both sessions', async () => {
  phone.link = wakeUp;
  await report('init', 'init');
  expect(links).toEqual([wakeUp]);
});

it('a link that resumes the app is reported once, even though Android fires an error first', async () => {
  phone.link = wakeUp;
  await report('initError', 'init');
  expect(links).toEqual([wakeUp]);
});

it.each([
  ['once', 'com.zerlin.wallet://item/12', 1],
  ['once', 'wc:7f6e@2', 1],
  ['once', 'https://www.maker.example/wc', 1],
  ['not at all if only the deep-link service knows what it means', 'com.zerlin.wallet://open?link_click_id=12', 0],
])('a link of which both plugins tell is reported %s: %s', async (_, link, times) => {
  phone.link = link;
  await report('appUrlOpen', 'init');
  expect(links.filter(Boolean)).toEqual(Array(times).fill(link));
});

it('a link of which Android tells before the app is back on the screen waits for that', async () => {
  phone.link = 'com.zerlin.wallet://item/12';
  document.documentElement.classList.add('is-paused');
  onTestFinished(() => document.documentElement.classList.remove('is-paused'));
  await report('appUrlOpen');
  expect(links).toEqual([]);
  await report('resume');
  expect(links).toEqual([phone.link]);
});
