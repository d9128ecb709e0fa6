import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { deployment } from '@zerlin/deployment';
import { LoaderService, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { afterEach, expect, it, vi } from 'vitest';
import { provideZerlin } from '../../../../test/zerlin';
import { FilePreview } from '../../core/native/file-preview';
import { BrowserService } from '../../core/platform/browser.service';
import { NavigationService } from '../../core/platform/navigation.service';
import { EventLoggerService } from '../../core/reporting/event-logger.service';
import { Dialogs } from '../../core/ui/dialogs';
import { OpenFileService } from '../../core/ui/open-file.service';
import { MIVEXService } from '../rooms/mivex.service';
import { ProxyKeyService } from '../rooms/proxy-key.service';
import { IsAuthGuard } from '../unlock/is-auth.guard';
import { ExternalContentService } from './external-content.service';
import { ZerlinBlockchainActionService } from './zerlin-blockchain-action.service';

const unused = [
  ...[BrowserService, Dialogs, EventLoggerService, LoaderService, MIVEXService, NavigationService, OpenFileService],
  ...[IsAuthGuard, ZerlinBlockchainActionService],
];

const tapped = { certificateId: 12, network: 'polygon', authenticity: 'genuine' } as const;
const owner = { ...tapped, isOwner: true, isPending: false, claimable: false };

afterEach(() => vi.useRealTimers());

it.each([
  ['to somebody else', { isOwner: false }, 'CertificateInfos.actionLink.notTheOwner'],
  ['while the owner could not be read', { isOwner: null }, 'CertificateInfos.ownershipNotChecked'],
  ['from a product that is not genuine', { authenticity: 'notGenuine' }, 'CertificateInfos.view.notVerified'],
  ['from a product that could not be checked', { authenticity: 'unknown' }, 'CertificateInfos.view.notChecked'],
] as const)('an owner’s link does not open %s, and says why', async (_, changes, message) => {
  const show = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      ...unused.map((provide) => ({ provide, useValue: {} })),
      { provide: ToasterService, useValue: { show } },
      provideZerlin({}),
    ],
  });
  for (const link of [{ type: 'proofLinkAction', url: 'https://brand.test' }, { url: 'zerlin:transferFrom' }]) {
    await TestBed.inject(ExternalContentService).onLinkClick(link, { ...owner, ...changes });
  }
  expect(show.mock.calls).toEqual([[{ message }], [{ message }]]);
});

it.each([
  ['file', { type: 'system', url: 'https://brand.test/workshop.usdz' }],
  ['room', { type: 'mivexLink', url: `${deployment.rooms.origins[0]}/app/rooms/7` }],
])('an owner who waits in vain for a %s is asked to check the connection', async (_, link) => {
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockReturnValue();
  const silence = () => new Promise<never>(() => undefined);
  TestBed.configureTestingModule({
    providers: [
      ...unused.map((provide) => ({ provide, useValue: {} })),
      OpenFileService,
      MIVEXService,
      { provide: FilePreview, useValue: { load: silence } },
      { provide: IsAuthGuard, useValue: { unlock: async () => true } },
      { provide: LoaderService, useValue: { during: (work: () => unknown) => work() } },
      { provide: ProxyKeyService, useValue: { get: silence } },
      provideTranslateService(),
      provideZerlin({ getWalletInstance: async () => ({ privateKey: `0x${'1'.repeat(64)}` }) }),
    ],
  });
  const told: unknown[] = [];
  vi.spyOn(TestBed.inject(ToasterService), 'show').mockImplementation(({ message }) => told.push(message) as never);

  const opening = TestBed.inject(ExternalContentService).onLinkClick(link, owner);
  await vi.advanceTimersByTimeAsync(180_000);
  await opening;
  expect(told).toEqual(['Generic.checkConnection']);
});
