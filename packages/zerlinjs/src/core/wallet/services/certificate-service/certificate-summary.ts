import type {
  CertificateContentSummary,
  CertificateEventsSummary as EventsSummary,
  CertificateOwner,
  CertificateRecovery,
  CertificateSummary,
  MessageSenders,
} from '../../../../models/certificate.ts';
import type { ProtocolEventSummary, TransferEventSummary } from '../../../../models/event.ts';
import type { IdentitySummary, IssuerSummary } from '../../../../models/identity.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { isSameAddress } from '../../../libs/addresses.ts';

/** A certificate's history. */
export class CertificateEventsSummary implements EventsSummary {
  transfer: TransferEventSummary[] = [];
  zerlinEvents: ProtocolEventSummary[] = [];

  /** The transfers by block number, then the issuer's events. */
  get all(): (TransferEventSummary | ProtocolEventSummary)[] {
    return [...this.transfer, ...this.zerlinEvents].sort(byBlock);
  }
}

type Event = TransferEventSummary | ProtocolEventSummary;

/** Events without a block keep their place. */
function byBlock(left: Event, right: Event): number {
  const [before, after] = [left, right].map((event) => ('blockNumber' in event ? event.blockNumber : NaN));
  return Number(before! > after!) - Number(before! < after!);
}

/** Collects the parts of a certificate as they arrive. */
export class CertificateSummaryBuilder {
  private certificateId!: ZerlinTokenId;
  private content?: CertificateContentSummary;
  private issuer?: IssuerSummary;
  private isRequestable?: boolean;
  private owner?: CertificateOwner;
  private events?: CertificateEventsSummary;
  private advanced?: unknown;
  private messageSenders?: MessageSenders;
  private recover?: CertificateRecovery;

  setCertificateId(certificateId: ZerlinTokenId): this {
    this.certificateId = certificateId;
    return this;
  }

  setContent(content: CertificateContentSummary): this {
    this.content = content;
    return this;
  }

  setIssuer(
    isIdentityAuthentic: boolean,
    isIdentityVerified: boolean,
    imprint: string | undefined,
    identity: IdentitySummary,
  ): this {
    this.issuer = { identity, isIdentityAuthentic, isIdentityVerified, imprint };
    return this;
  }

  setIsRequestable(isRequestable: boolean): this {
    this.isRequestable = isRequestable;
    return this;
  }

  setOwner(address: string, walletAddress: string): this {
    this.owner = {
      get publicKey() {
        console.warn('publicKey is deprecated use address instead. It will be removed in a next version');
        return address;
      },
      address,
      isOwner: isSameAddress(address, walletAddress),
    };
    return this;
  }

  setEvents(transfers: TransferEventSummary[]): this {
    this.events ??= new CertificateEventsSummary();
    this.events.transfer = transfers;
    return this;
  }

  setZerlinEvents(events: ProtocolEventSummary[]): this {
    this.events ??= new CertificateEventsSummary();
    this.events.zerlinEvents = events;
    return this;
  }

  setMessageSenders(messageSenders: MessageSenders): this {
    this.messageSenders = messageSenders;
    return this;
  }

  setRecover(recover: CertificateRecovery): this {
    this.recover = recover;
    return this;
  }

  setAdvandced(advanced: unknown): this {
    this.advanced = advanced;
    return this;
  }

  /** The certificate with the parts that have arrived so far. */
  build(): CertificateSummary {
    const { certificateId, content, issuer, isRequestable, owner, events, advanced, messageSenders, recover } = this;
    const parts = { certificateId, content, issuer, isRequestable, owner, events, advanced, messageSenders, recover };
    return Object.fromEntries(
      Object.entries(parts).filter(([, part]) => part != null),
    ) as unknown as CertificateSummary;
  }
}
