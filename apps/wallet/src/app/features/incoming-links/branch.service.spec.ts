/*
 * Runs one link through two failures and a success, to show that `BranchService` keeps only the
 * success and shares it between both kinds of deep link.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { expect, it } from 'vitest';
import { provideZerlin } from '../../../../test/zerlin';
import { environment } from '../../../environments/environment';
import { EventLoggerService } from '../../core/reporting/event-logger.service';
import { BranchService } from './branch.service';

it('caches a wrapped link, but not a failure', async () => {
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      { provide: EventLoggerService, useValue: { getUserId: () => undefined } },
      provideZerlin(),
    ],
  });
  const branch = TestBed.inject(BranchService);
  const server = TestBed.inject(HttpTestingController);
  // Fails unless exactly one such request is open, so each call proves that the link was asked for
  // again.
  const asked = () => server.expectOne(`${environment.deeplinkURL}/generic`);
  const link = 'https://norelle.example/12,sesame';

  const failing = firstValueFrom(branch.fetchGenericDeeplink(link));
  asked().flush('', { status: 503, statusText: 'Unavailable' });
  await expect(failing).rejects.toMatchObject({ status: 503 });

  const invalid = firstValueFrom(branch.fetchGenericDeeplink(link));
  // The status is fine, but the reply has no `url` and doesn't fit the schema.
  asked().flush({ error: 'no url' });
  await expect(invalid).rejects.toThrow('Unexpected reply');

  // Nobody subscribes, yet the request must go out.
  branch.fetchGenericDeeplink(link);
  asked().flush({ url: 'https://app.example/1' });

  // Answered from the cache, so no `passport` request may be left for `verify` to find.
  expect(await firstValueFrom(branch.fetchDeepLinkForPassport(link, 'mainnet'))).toEqual({
    url: 'https://app.example/1',
  });
  server.verify();
});
