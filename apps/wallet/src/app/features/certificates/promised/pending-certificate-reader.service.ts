import { HttpClient } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import type { Network } from '@zerlin/deployment';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import { firstValueFrom } from 'rxjs';
import * as v from 'valibot';
import { getChainTypeFromNetwork } from '../../../../config/chain-types';
import { ZerlinService } from '../../../core/account/zerlin.service';
import { isRefusal } from '../../../core/platform/failures';
import { fetchBoundedText, parseReply } from '../../../core/platform/requests';
import { readTimeout, recheckTimeout } from '../reading/read-timeout';
import { parsePendingCertificate, type PendingCertificate } from './pending-certificate';
import { PendingNftService } from './pending-nft.service';

/** A brand's shared link, which has a certificate of its own for each wallet. */
export interface SharedSource {
  network: Network;
  endpoint: URL;
}

/** One that this wallet has claimed, and not received yet. */
export interface ClaimedSource {
  network: Network;
  certificateId: number;
}

class Refusal extends Error {}

const Json = v.pipe(v.string(), v.parseJson());

/** In bytes. A claimed certificate is stored on the device, where it must not take the room of the wallet's own data. */
const longestReply = 262_144;

/** "null" stands for no label. */
const labelOf = (endpoint: URL): string => String(endpoint.searchParams.get('label'));

/** Reads certificates that their brand has not transferred yet, and asks for those behind a shared link. */
@Injectable({ providedIn: 'root' })
export class PendingCertificateReader {
  private readonly http = inject(HttpClient);
  private readonly pending = inject(PendingNftService);
  private readonly zerlin = inject(ZerlinService);

  /** Once a brand has transferred a certificate, it may give no more of it than the id: the chain has the content. */
  async read(source: SharedSource | ClaimedSource): Promise<PendingCertificate> {
    const certificate = 'endpoint' in source ? await this.ask(source, source.endpoint.href) : this.readClaimed(source);
    if (certificate.content) return certificate;
    if (!certificate.isTransferred) throw new Error('The certificate has no content');
    const { certificateId, network } = certificate;
    const isClaimed = this.pending.isPendingNft(certificateId, getChainTypeFromNetwork(network)!, network);
    return isClaimed ? parsePendingCertificate(this.readClaimed(certificate), network) : certificate;
  }

  /**
   * Gives the certificate that the brand has agreed to transfer to this wallet, or null if it refuses. Rejects if the
   * brand has not answered, and may have agreed.
   */
  async requestTransfer(source: SharedSource): Promise<PendingCertificate | null> {
    const { origin, href } = source.endpoint;
    const label = encodeURIComponent(labelOf(source.endpoint));
    const request = this.ask(source, `${origin}/certificate/one2Many/v2/transfer?label=${label}`);
    const reply = await request.catch((error: unknown) => error as Error);
    if (!(reply instanceof Error) && reply.isQueued !== false) return reply;

    // The transfer address could hand out another certificate, so the read address tells what has become of this one.
    const certificate = await withTimeout(recheckTimeout, this.ask(source, href)).catch(() => undefined);
    if (certificate?.isQueued) return certificate;
    if (reply instanceof Error && !(reply instanceof Refusal)) throw reply;
    return null;
  }

  /** What was authentic when it was claimed keeps its marks. No shared link's promise is stored with one. */
  private readClaimed({ network, certificateId }: ClaimedSource): PendingCertificate {
    const record = this.pending.getPendingNft(getChainTypeFromNetwork(network)!, certificateId, network);
    const promise = parsePendingCertificate(record, network);
    const { content, issuer } = record?.content?.isAuthentic ? record : promise;
    return { ...promise, content, issuer, isRequestable: false };
  }

  private async ask({ network }: SharedSource, url: string): Promise<PendingCertificate> {
    const { methods } = await this.zerlin.waitForWallet(network);
    const withToken = await methods.createActionZerlinAccessTokenLink(url, null);
    const request = fetchBoundedText(this.http, withToken, { longestReply, timeout: readTimeout });
    const reply = await firstValueFrom(request).catch((error: unknown) => {
      // The request's own error quotes the token.
      throw isRefusal(error) ? new Refusal('The server refused') : new Error('The server gave no certificate');
    });
    return parsePendingCertificate(parseReply(Json, reply), network);
  }
}
