import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { environment } from '../../../environments/environment';
import { SlackService } from './slack.service';

const { slack } = environment;
const webHook = { host: 'https://chat.example', path: 'T01234567/B01234567', apikey: 'a1b2c3d4e5f6a1b2c3d4e5f6' };

beforeEach(() => {
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
});
afterEach(() => {
  environment.slack = slack;
  TestBed.inject(HttpTestingController).verify();
});

it('posts a message to the web-hook, and ignores a failure', () => {
  environment.slack = webHook;
  TestBed.inject(SlackService).sendMessage('Is a&b 100%?');

  const sent = TestBed.inject(HttpTestingController).expectOne(
    'https://chat.example/services/T01234567/B01234567/a1b2c3d4e5f6a1b2c3d4e5f6',
  );
  expect(sent.request.method).toBe('POST');
  expect(sent.request.headers.get('Content-Type')).toBe('application/x-www-form-urlencoded');
  expect(sent.request.body).toBe('{"text":"Is a&b 100%?","channel":"#alerts"}');

  vi.useFakeTimers(); // an error that nobody handles is thrown by a timer
  onTestFinished(() => void vi.useRealTimers());
  sent.flush('no_service', { status: 404, statusText: 'Not Found' });
  expect(() => vi.runAllTimers()).not.toThrow();
});

it.each([
  ['neither path nor key', slack],
  ['no path', { ...webHook, path: '' }],
  ['no key', { ...webHook, apikey: '' }],
])('sends nothing if the web-hook has %s', (_, settings) => {
  environment.slack = settings;
  TestBed.inject(SlackService).sendMessage('Hello');
});
