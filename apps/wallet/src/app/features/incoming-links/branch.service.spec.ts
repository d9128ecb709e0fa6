import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { expect, it } from 'vitest';
import { environment } from '../../../environments/environment';
import { ZerlinService } from '../../core/account/zerlin.service';
import { EventLoggerService } from '../../core/reporting/event-logger.service';
import { BranchService } from './branch.service';

it('has a link wrapped once, for whoever asks later, but again after a failure', async () => {
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      { provide: EventLoggerService, useValue: { getUserId: () => undefined } },
      { provide: ZerlinService, useValue: {} },
    ],
  });
  const branch = TestBed.inject(BranchService);
  const server = TestBed.inject(HttpTestingController);
  const asked = () => server.expectOne(`${environment.deeplinkURL}/generic`);
  const link = 'https://norelle.example/12,sesame';

  const failing = firstValueFrom(branch.fetchGenericDeeplink(link));
  asked().flush('', { status: 503, statusText: 'Unavailable' });
  await expect(failing).rejects.toMatchObject({ status: 503 });

  branch.fetchGenericDeeplink(link);
  asked().flush({ url: 'https://app.example/1' });

  expect(await firstValueFrom(branch.fetchDeepLinkForPassport(link, 'mainnet'))).toEqual({
    url: 'https://app.example/1',
  });
  server.verify();
});
