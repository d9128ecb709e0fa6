import { HttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { afterEach, expect, it, vi } from 'vitest';
import { environment } from '../../../environments/environment';
import { ChinaService } from './china.service';

afterEach(() => void Object.assign(environment, { appType: 'app' }));

it.each([
  ['web', 'cn', true, 1],
  ['web', 'FR', false, 1],
  ['app', 'CN', false, 0],
])('the %s edition in %s names its registration: %s', async (appType, country, shown, lookups) => {
  Object.assign(environment, { appType });
  const get = vi.fn(() => of({ country }));
  TestBed.configureTestingModule({ providers: [{ provide: HttpClient, useValue: { get } }] });

  expect(await TestBed.inject(ChinaService).showChinaFooter()).toBe(shown);
  expect(get).toHaveBeenCalledTimes(lookups);
});
