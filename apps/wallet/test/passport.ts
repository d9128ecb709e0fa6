import type { Provider } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { deployment } from '@zerlin/deployment';
import type { CertificateSummary, ProofCheckResult } from '@zerlin/zerlinjs';
import { BehaviorSubject, Subject, filter, map } from 'rxjs';
import { vi } from 'vitest';
import { BrowserService } from '../src/app/core/platform/browser.service';
import { NavigationService } from '../src/app/core/platform/navigation.service';
import { EventLoggerService } from '../src/app/core/reporting/event-logger.service';
import type { ContractEventLog } from '../src/app/features/certificates/indexing/indexing-records';
import { ZerlinEventWatcherService } from '../src/app/features/certificates/news/zerlin-event-watcher.service';
import { CertificateReader } from '../src/app/features/certificates/reading/certificate-reader.service';
import { HandleLinkService } from '../src/app/features/incoming-links/handle-link.service';
import { PassportDetailsService } from '../src/app/features/passport/passport-details.service';
import { PassportService } from '../src/app/features/passport/passport.service';
import { partiesDouble } from './parties';
import { address, otherAddress } from './wallets';
import { provideZerlin } from './zerlin';

/** Certificate 12 as the SDK reads it. By default it is authentic, and can be claimed from its brand. */
export function readOf({ owner = otherAddress, isAuthentic = true, data = {} } = {}): CertificateSummary {
  const $schema = `${deployment.services.schemas}/version1/ZerlinProductCertificate-i18n.json`;
  return {
    certificateId: 12,
    content: { isAuthentic, isRawAuthentic: isAuthentic, data: { $schema, name: 'Corso', ...data } },
    owner: { address: owner, publicKey: owner, isOwner: owner === address },
    isRequestable: owner === otherAddress,
  };
}

/** What the services of a passport need, on the route of a link that claims certificate 12 on `polygon`. */
export class PassportSetting {
  readonly read = vi.fn(async () => readOf());
  readonly takeReadAhead = vi.fn<CertificateReader['takeReadAhead']>();
  readonly transfersIn = new Subject<ContractEventLog>();
  /** The passport is at "/", the test router's URL. */
  readonly currentRoute = new BehaviorSubject('/');
  readonly navigateRoot = vi.fn();
  /** Opens the certificate behind a link. */
  readonly openCertificate = vi.fn(async (_link: string) => undefined);
  readonly logEvent = vi.fn();
  readonly logScreen = vi.fn();
  /** The SDK's claim. */
  readonly request = vi.fn(
    async (_id: number, _passphrase: string, _beforeSending?: () => Promise<unknown>): Promise<unknown> => ({}),
  );
  readonly prepareRequest = vi.fn();
  readonly ownerOnChain = vi.fn(async () => otherAddress);
  readonly issuerOnChain = vi.fn(async () => otherAddress);
  private readonly chain = partiesDouble(this.ownerOnChain, this.issuerOnChain);
  readonly isRequestable = vi.fn(async () => ({ isTrue: false }));
  readonly isReplaced = vi.fn(async () => false);
  readonly checkProof = vi.fn(async (): Promise<Partial<ProofCheckResult>> => ({ isTrue: true }));
  readonly isMissing = vi.fn(async () => false);
  readonly isStolen = vi.fn(async () => false);
  readonly params = { network: 'polygon', certificateId: '12', passphrase: 'abc', method: 'requestOwnership' };
  private readonly wallet = {
    address,
    methods: {
      requestCertificateOwnership: this.request,
      isCertificateOwnershipRequestable: this.isRequestable,
      isCertificateProofValid: this.checkProof,
      isMissing: this.isMissing,
      isStolen: this.isStolen,
    },
    passphrases: { isPassphraseReplaced: this.isReplaced, prepareOwnershipRequest: this.prepareRequest },
    contracts: { lostContract: {}, ...this.chain.contracts },
    web3: this.chain.web3,
  };

  readonly providers: Provider[] = [
    PassportDetailsService,
    PassportService,
    provideZerlin({ getWalletInstance: async () => this.wallet }),
    { provide: ActivatedRoute, useValue: { snapshot: { params: this.params } } },
    { provide: BrowserService, useValue: {} },
    { provide: CertificateReader, useValue: { read: this.read, takeReadAhead: this.takeReadAhead } },
    { provide: EventLoggerService, useValue: { logEvent: this.logEvent, logScreen: this.logScreen } },
    { provide: HandleLinkService, useValue: { openCertificate: this.openCertificate } },
    { provide: NavController, useValue: { navigateRoot: this.navigateRoot } },
    {
      provide: NavigationService,
      useValue: {
        currentRoute: this.currentRoute,
        isShown: () => this.currentRoute.pipe(map((url) => url === '/')),
        leaving: () => this.currentRoute.pipe(filter((url) => url !== '/')),
      },
    },
    { provide: ZerlinEventWatcherService, useValue: { $transferToReceived: this.transfersIn } },
  ];
}
