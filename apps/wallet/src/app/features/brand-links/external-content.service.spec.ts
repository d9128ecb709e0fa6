import { TestBed } from '@angular/core/testing';
import { LoaderService, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { expect, it, vi } from 'vitest';
import { provideZerlin } from '../../../../test/zerlin';
import { BrowserService } from '../../core/platform/browser.service';
import { NavigationService } from '../../core/platform/navigation.service';
import { EventLoggerService } from '../../core/reporting/event-logger.service';
import { Dialogs } from '../../core/ui/dialogs';
import { OpenFileService } from '../../core/ui/open-file.service';
import { MIVEXService } from '../rooms/mivex.service';
import { IsAuthGuard } from '../unlock/is-auth.guard';
import { ExternalContentService } from './external-content.service';
import { ZerlinBlockchainActionService } from './zerlin-blockchain-action.service';

const unused = [
  ...[BrowserService, Dialogs, EventLoggerService, LoaderService, MIVEXService, NavigationService, OpenFileService],
  ...[IsAuthGuard, ZerlinBlockchainActionService],
];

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
  const tapped = { certificateId: 12, network: 'polygon', authenticity: 'genuine' } as const;
  const viewer = { ...tapped, isOwner: true, isPending: false, claimable: false, ...changes };
  for (const link of [{ type: 'proofLinkAction', url: 'https://brand.test' }, { url: 'zerlin:transferFrom' }]) {
    await TestBed.inject(ExternalContentService).onLinkClick(link, viewer);
  }
  expect(show.mock.calls).toEqual([[{ message }], [{ message }]]);
});
