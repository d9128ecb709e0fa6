import { TestBed } from '@angular/core/testing';
import { Capacitor } from '@capacitor/core';
import { afterEach, expect, it, vi } from 'vitest';
import { LaunchLinks } from './launch-links';

const phone = vi.hoisted(() => ({ listeners: new Set<{ event: string; tell: (news?: unknown) => void }>(), link: '' }));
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

const report = (event: string, news?: unknown): void => {
  for (const listener of phone.listeners) if (listener.event === event) listener.tell(news);
};

afterEach(() => void vi.restoreAllMocks());

it('a link that resumes the app is reported once, even though Android fires an error first', async () => {
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true);
  const links = TestBed.inject(LaunchLinks);
  const sessions = Promise.all([links.startSession(), links.startSession()]);

  report('initError', { error: 'Not a new session' });
  phone.link = 'wc:7f6e@2';
  report('init');

  const [first, second] = await sessions;
  expect(first['+non_branch_link']).toBe('wc:7f6e@2');
  expect(second['+non_branch_link']).toBeUndefined();
  expect(phone.listeners.size).toBe(0);
});
