import { ErrorHandler } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { provideTranslateService } from '@ngx-translate/core';
import { authenticityOf } from '@zerlinprivate/wallet-shared-components/display';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { BehaviorSubject, firstValueFrom } from 'rxjs';
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { PassportSetting } from '../../../../../test/passport';
import { address, otherAddress } from '../../../../../test/wallets';
import { UserService } from '../../../core/account/user.service';
import { PageNetwork } from '../../../core/platform/page-network';
import { BackupCheckService } from '../../backup/backup-check.service';
import { parsePendingCertificate } from '../../certificates/promised/pending-certificate';
import {
  PendingCertificateReader,
  type SharedSource,
} from '../../certificates/promised/pending-certificate-reader.service';
import { PendingNftService } from '../../certificates/promised/pending-nft.service';
import { IsAuthGuard } from '../../unlock/is-auth.guard';
import { PassportService } from '../passport.service';
import { ClaimService } from './claim.service';
import { TransferredCertificateService } from './transferred-certificate.service';

/**
 * The network here differs from the `polygon` of the link on purpose. Wherever `norelle` turns up
 * in an expectation, it must have come from the certificate itself.
 */
const promise = { certificateId: 12, network: 'norelle', content: { data: { name: 'Corso' } } };
/**
 * What is passed in `said` replaces the promised fields, and an explicit `undefined` counts too:
 * `{ content: undefined }` gives a certificate without content, not one with the content of
 * `promise`.
 */
const certificate = (said = {}) => parsePendingCertificate({ ...promise, ...said }, 'polygon');

describe('The page of a shared link', () => {
  let setting: PassportSetting;
  let passport: PassportService;
  let $chainType: BehaviorSubject<string>;
  const read = vi.fn();
  const requestTransfer = vi.fn();
  const alert = vi.fn();
  const navigateForward = vi.fn();

  // By default the congratulation ends at once, so awaiting the claim also leaves no dialog open.
  // The lead-on waits for `isClaiming` to end, and would be held up otherwise.
  const claim = (congratulate = async () => undefined) => TestBed.inject(ClaimService).claim(congratulate);
  // The chain names the token by a string, `'12'`, where the server gave the number 12. Both must
  // be taken for the same certificate.
  const announceTransfer = () => setting.transfersIn.next({ returnValues: { _tokenId: '12' }, network: 'norelle' });

  // The fake clock would outrun their download.
  beforeAll(() => Promise.all([import('../../certificates/promised/check-owner'), import('@zerlin/zerlinjs/issuer')]));
  // The clock is faked before any service exists, so that their timers run on it. Clearing the
  // mocks forgets their calls but keeps their replies: `read` gets its usual one back here, while
  // a test that claims has to set that of `requestTransfer` itself.
  beforeEach(async () => {
    vi.useFakeTimers();
    vi.clearAllMocks();
    localStorage.clear();
    setting = new PassportSetting();
    $chainType = new BehaviorSubject('testnet');
    read.mockResolvedValue(certificate());
    // The id in the route may be a whole address. Its label is written `R%26D`, because a bare `&`
    // would end the value at `R`; decoded, it is the `R&D` that the log is expected to have.
    const params = { network: 'polygon', pendingCertificateIdOrUrl: 'https://brand.example/read?label=R%26D' };
    TestBed.configureTestingModule({
      providers: [
        ClaimService,
        TransferredCertificateService,
        provideTranslateService(),
        setting.providers,
        { provide: ActivatedRoute, useValue: { snapshot: { params } } },
        {
          provide: BackupCheckService,
          useValue: {
            displayIfNeededBackUpModal: vi.fn(),
            offerImportBeforeClaim: async () => undefined,
          },
        },
        { provide: ErrorHandler, useValue: { handleError: vi.fn() } },
        { provide: IsAuthGuard, useValue: { choosePinIfNone: async () => true } },
        { provide: NavController, useValue: { navigateForward } },
        { provide: PendingCertificateReader, useValue: { read, requestTransfer } },
        { provide: ToasterService, useValue: { alert } },
        {
          provide: UserService,
          useValue: {
            $chainType: { get: () => $chainType, set: (type: string) => $chainType.next(type) },
          },
        },
      ],
    });
    passport = TestBed.inject(PassportService);
    // Asked for only because its constructor subscribes to the transfers. It must exist before the
    // first read, as some reads lead on without any further event.
    TestBed.inject(TransferredCertificateService);
    await passport.fetchCertificate();
  });
  afterEach(() => vi.useRealTimers());

  it('leads to the real certificate once, when the claim’s dialogs are closed and the page is on the screen', async () => {
    requestTransfer.mockResolvedValue(certificate({ content: undefined }));
    let close!: () => void;
    // The congratulation stays open until `close` is called, which keeps the claim running for as
    // long as the test likes.
    const claimed = claim(() => new Promise((resolve) => (close = () => resolve(undefined))));
    await vi.advanceTimersByTimeAsync(0);
    expect(passport.isClaimed()).toBe(true);
    // Two announcements of one transfer must not put two pages into the history; the service takes
    // the first and then stops listening.
    announceTransfer();
    announceTransfer();
    await vi.advanceTimersByTimeAsync(5000);
    expect(navigateForward).not.toHaveBeenCalled();

    // The user leaves before the dialog closes. From then on the claim no longer holds the lead-on
    // back, but the page being off the screen does.
    setting.currentRoute.next('/tab/setting');
    close();
    await claimed;
    await vi.advanceTimersByTimeAsync(5000);
    expect(navigateForward).not.toHaveBeenCalled();

    // Coming back starts the delay of 500 ms afresh, and 5000 ms is ample for it. The path has the
    // certificate's network, and the entry is replaced so that the way back does not end here
    // again.
    setting.currentRoute.next('/');
    await vi.advanceTimersByTimeAsync(5000);
    expect(navigateForward.mock.calls).toEqual([['/tab/brand-list/product-detail/norelle/12', { replaceUrl: true }]]);
  });

  it('has the ribbon of the certificate’s network, not of the link’s', async () => {
    read.mockResolvedValue(certificate({ network: 'mumbai' }));
    await passport.fetchCertificate();

    expect(await firstValueFrom(TestBed.inject(PageNetwork).$current)).toBe('mumbai');
  });

  // The reply to the claim has no content, so the content in storage can only be that of the
  // earlier read. The chain type starts as `testnet` and has to follow the certificate to
  // `mainnet`, or the collection would not show it.
  it('keeps the claim for the collection, with the content that was shown', async () => {
    requestTransfer.mockResolvedValue(certificate({ content: undefined }));
    await claim();

    expect(TestBed.inject(PendingNftService).getPendingNft('mainnet', 12, 'norelle')).toMatchObject(promise);
    expect($chainType.value).toBe('mainnet');
    expect(setting.logEvent).toHaveBeenLastCalledWith('onPendingSwipeComplete_success', {
      certificateId: '12',
      type: 'pendingOne2ManyClaim',
      endpoint: 'https://brand.example',
      label: 'R&D',
    });
  });

  // Emptying the query of the source that was already read takes the label away without another
  // read. `toEqual` would also accept a label that is present but undefined.
  it('counts as a claim without a label if its address has none', async () => {
    (passport.pendingSource as SharedSource).endpoint.search = '';
    requestTransfer.mockResolvedValue(certificate());
    await claim();

    const source = { type: 'pendingOne2ManyClaim', endpoint: 'https://brand.example' };
    expect(setting.logEvent.mock.lastCall![1]).toEqual({ certificateId: '12', ...source });
  });

  // The first claim was shown as `norelle` and came back as `mumbai`, so the chain type stays. The
  // second was `mumbai` when it was read, and may switch to `testnet`. It has another id, 13, so
  // that it is not the certificate claimed just before.
  it('does not lead to the test products unless it was one before the claim', async () => {
    $chainType.next('mainnet');
    requestTransfer.mockResolvedValue(certificate({ network: 'mumbai' }));
    await claim();
    expect($chainType.value).toBe('mainnet');

    read.mockResolvedValue(certificate({ network: 'mumbai', certificateId: 13 }));
    await passport.fetchCertificate();
    await claim();
    expect($chainType.value).toBe('testnet');
  });

  // The same address sits in every place where this certificate can carry a picture, including
  // tags written in unusual ways, so that a single search for it finds whatever was left in.
  it('shows pictures until it is claimed, and only words from then on', async () => {
    const picture = 'https://forger.example/endless.svg';
    const data = {
      ...{ name: 'Corso', picture, medias: [{ type: 'product', mediaType: 'picture', url: picture }] },
      description: `<p>A <b class="x">real</b> one</p><img/src="${picture}"><table background=${picture}>`,
      transparencyItems: [{ title: 'Leather', pictures: [picture] }],
      externalContents: [{ type: 'transparency', url: picture }],
    };
    const identity = { address, data: { name: 'Halden & Roe', pictures: [{ type: 'brandLogoSquare', url: picture }] } };
    const illustrated = certificate({ content: { data }, issuer: { identity } });
    read.mockResolvedValue(illustrated);
    requestTransfer.mockResolvedValue(illustrated);
    // Turning the whole certificate into text finds the address at any depth, without a check for
    // each field.
    const shown = () => JSON.stringify(passport.certificate());
    await passport.fetchCertificate();
    expect(shown()).toContain(picture);

    await claim();
    // The server goes on sending the pictures after the claim. They must be gone from a fresh read
    // as well as from what was stored, while harmless markup and the issuer's name remain.
    await passport.fetchCertificate();
    expect(shown() + localStorage.getItem('pendingNfts')).not.toContain(picture);
    expect(passport.certificate()?.content?.data?.['description']).toBe('<p>A <b class="x">real</b> one</p>');
    expect(passport.certificate()?.issuer?.identity.data).toEqual({ name: 'Halden & Roe' });
  });

  it.each([
    ['this wallet', address, 1],
    ['nobody yet', otherAddress, 0],
  ])('whose claimed certificate has gone to %s before it was opened leads on', async (_, owner, times) => {
    // The claim is stored before the read, as if made on an earlier visit. No transfer is
    // announced in this test, so the owner on the chain alone decides: this wallet leads on once,
    // another address not at all.
    TestBed.inject(PendingNftService).addPendingNft('mainnet', certificate());
    setting.ownerOnChain.mockResolvedValue(owner);
    await passport.fetchCertificate();
    await vi.advanceTimersByTimeAsync(5000);

    expect(navigateForward).toHaveBeenCalledTimes(times);
  });

  it('counts as not verified, and leads nowhere, while the chain has only an id reserved for this wallet', async () => {
    const verdict = () => [authenticityOf(passport.certificate()), passport.isClaimed()];
    requestTransfer.mockResolvedValue(certificate());
    setting.issuerOnChain.mockResolvedValue('');
    await passport.fetchCertificate(); // reserved for somebody else, such as the brand
    await vi.advanceTimersByTimeAsync(0);
    expect(verdict()).toEqual(['unknown', false]);

    // Now the reserved id belongs to this wallet, the server says that it is in the queue, and a
    // transfer is announced. Even these together must not lead on while the chain has no
    // certificate behind the id.
    setting.ownerOnChain.mockResolvedValue(address);
    read.mockResolvedValue(certificate({ inQueueForTransfer: true }));
    await passport.fetchCertificate();
    await claim();
    announceTransfer();
    await vi.advanceTimersByTimeAsync(10_000);
    expect(verdict()).toEqual(['notGenuine', false]);
    expect(navigateForward).not.toHaveBeenCalled();

    // An unreachable node proves nothing either way, so the verdict goes back to unknown, and the
    // stored claim counts again.
    setting.ownerOnChain.mockRejectedValue(new Error('The node is down'));
    await passport.fetchCertificate();
    await vi.advanceTimersByTimeAsync(0);
    expect(verdict()).toEqual(['unknown', true]);

    // With an issuer on the chain the certificate is real. The one navigation in the whole test
    // comes from this last read.
    setting.ownerOnChain.mockResolvedValue(address);
    setting.issuerOnChain.mockResolvedValue(otherAddress);
    await passport.fetchCertificate();
    await vi.advanceTimersByTimeAsync(1000);
    expect(navigateForward).toHaveBeenCalledOnce();
  });

  it('tells that it has nothing to show if the certificate that it leads on to is only a reserved id', async () => {
    setting.ownerOnChain.mockResolvedValue(address);
    setting.issuerOnChain.mockResolvedValue('');
    read.mockResolvedValue(certificate({ inQueueForTransfer: true, content: undefined }));
    // Built by hand, since the injector would return the passport that `beforeEach` has already
    // filled.
    const opened = TestBed.runInInjectionContext(() => new PassportService());
    await opened.fetchCertificate();
    await vi.advanceTimersByTimeAsync(0);

    expect(opened.hasFailed()).toBe(true);
  });

  it('leads to the real certificate if the chain has it, whatever the server says', async () => {
    requestTransfer.mockResolvedValue(null);
    setting.ownerOnChain.mockResolvedValue(address);
    // A forger's server can name a certificate that the wallet has long owned, beside a picture of something else.
    const congratulate = vi.fn();
    // The server refuses, but the chain names this wallet as the owner. That is neither a new
    // claim to celebrate nor a failure to report, and the pending page must not present its
    // content as owned. After exactly the delay of 500 ms the real certificate takes over.
    await claim(congratulate);
    await vi.advanceTimersByTimeAsync(500);

    expect(congratulate).not.toHaveBeenCalled();
    expect(alert).not.toHaveBeenCalled();
    expect(passport.certificateDisplay()?.isOwner).toBe(false);
    expect(navigateForward).toHaveBeenCalledOnce();
  });

  it('stays claimed when an older read ends after the claim', async () => {
    // The third argument of `setTimeout` is handed to `resolve`, so this read delivers certificate
    // 12 a second after it began, when the claim has long ended with number 13. The late result
    // must not replace it.
    read.mockImplementation(() => new Promise((resolve) => setTimeout(resolve, 1000, certificate())));
    const reading = passport.fetchCertificate();
    requestTransfer.mockResolvedValue(certificate({ certificateId: 13 }));
    await claim();
    await vi.advanceTimersByTimeAsync(1000);
    await reading;

    expect(passport.target?.certificateId).toBe('13');
    expect(passport.isClaimed()).toBe(true);
  });

  // A refusal is an answer, `null`, and gets the general message. A rejected request leaves open
  // whether the claim arrived, so its message says that it is unconfirmed. In both cases nothing
  // is stored, the chain type stays, and the certificate can still be requested.
  it.each([
    ['a refusal', async () => null, 'Error.GenericMessage'],
    ['no answer', () => Promise.reject(new Error('cut off')), 'CertificateInfos.claimUnconfirmed'],
  ])('can be claimed again after %s, of which nothing is kept', async (_what, reply, message) => {
    requestTransfer.mockImplementation(reply);
    await claim();

    expect(alert).toHaveBeenCalledWith(expect.objectContaining({ message }));
    expect(setting.logEvent).toHaveBeenLastCalledWith('onPendingSwipeComplete_error', expect.anything());
    expect(passport.certificateDisplay()?.isRequestable).toBe(true);
    expect(localStorage.getItem('pendingNfts')).toBeNull();
    expect($chainType.value).toBe('testnet');
  });

  // A requestable certificate that the server has in the queue leads on without a claim, with or
  // without content. Once a claim is stored, the server's word no longer suffices, and the queue
  // counts for nothing if the certificate can't be requested.
  it.each([
    [{ inQueueForTransfer: true }, false, 1],
    [{ inQueueForTransfer: true, content: undefined }, false, 1],
    [{ inQueueForTransfer: true }, true, 0],
    [{ inQueueForTransfer: true, isRequestable: false }, false, 0],
    [{}, false, 0],
  ])('that says %j, with the claim stored: %s, leads on %i times', async (said, isStored, times) => {
    if (isStored) TestBed.inject(PendingNftService).addPendingNft('mainnet', certificate());
    read.mockResolvedValue(certificate(said));
    await passport.fetchCertificate();
    await vi.advanceTimersByTimeAsync(5000);

    expect(navigateForward).toHaveBeenCalledTimes(times);
  });
});
