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
  ['somebody else', false, 'CertificateInfos.actionLink.notTheOwner'],
  ['a viewer while the owner could not be read', null, 'CertificateInfos.ownershipNotChecked'],
])('an owner’s link tells %s why it does not open', async (_, isOwner, message) => {
  const show = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      ...unused.map((provide) => ({ provide, useValue: {} })),
      { provide: ToasterService, useValue: { show } },
      provideZerlin({}),
    ],
  });
  const viewer = { isOwner, isPending: false, certificateId: 12, network: 'polygon', claimable: false } as const;
  for (const link of [{ type: 'proofLinkAction', url: 'https://brand.test' }, { url: 'zerlin:transferFrom' }]) {
    await TestBed.inject(ExternalContentService).onLinkClick(link, viewer);
  }
  expect(show.mock.calls).toEqual([[{ message }], [{ message }]]);
});
