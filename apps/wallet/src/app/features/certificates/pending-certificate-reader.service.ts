import { HttpClient } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import type { Network } from '@zerlin/deployment';
import { firstValueFrom } from 'rxjs';
import * as v from 'valibot';
import { getChainTypeFromNetwork } from '../../../config/chain-types';
import { ZerlinService } from '../../core/account/zerlin.service';
import { fetchShortText, parseReply } from '../../core/platform/requests';
import { parsePendingCertificate, type PendingCertificate } from './pending-certificate';
import { PendingNftService } from './pending-nft.service';
import { readTimeout } from './read-timeout';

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

const Json = v.pipe(v.string(), v.parseJson());

/** In bytes. A claimed certificate is stored on the device, where it must not take the room of the wallet's own data. */
const longestReply = 262_144;

/** "null" stands for no label. */
export const labelOf = (endpoint: URL): string => String(endpoint.searchParams.get('label'));

/** Reads certificates that their brand has not transferred yet, and asks for those behind a shared link. */
@Injectable({ providedIn: 'root' })
export class PendingCertificateReader {
  private readonly http = inject(HttpClient);
  private readonly pending = inject(PendingNftService);
  private readonly zerlin = inject(ZerlinService);

  /** Of a certificate that it has transferred, a brand may give no more than the id: the chain has the content. */
  async read(source: SharedSource | ClaimedSource): Promise<PendingCertificate> {
    const certificate = 'endpoint' in source ? await this.ask(source, source.endpoint.href) : this.readClaimed(source);
    if (certificate.content) return certificate;
    if (!certificate.isTransferred) throw new Error('The certificate has no content');
    const { certificateId, network } = certificate;
    const isClaimed = this.pending.isPendingNft(certificateId, getChainTypeFromNetwork(network)!, network);
    return isClaimed ? this.readClaimed(certificate) : certificate;
  }

  /** Resolves once the brand has agreed to transfer the certificate to this wallet. */
  requestTransfer(source: SharedSource): Promise<PendingCertificate> {
    const { origin } = source.endpoint;
    const label = encodeURIComponent(labelOf(source.endpoint));
    return this.ask(source, `${origin}/certificate/one2Many/v2/transfer?label=${label}`);
  }

  private readClaimed({ network, certificateId }: ClaimedSource): PendingCertificate {
    const record = this.pending.getPendingNft(getChainTypeFromNetwork(network)!, certificateId, network);
    return parsePendingCertificate(record, network);
  }

  private async ask({ network }: SharedSource, url: string): Promise<PendingCertificate> {
    const { methods } = await this.zerlin.waitForWallet(network);
    const withToken = await methods.createActionZerlinAccessTokenLink(url, null);
    const request = fetchShortText(this.http, withToken, { longestReply, timeout: readTimeout });
    const reply = await firstValueFrom(request).catch(() => {
      throw new Error('The server gave no certificate'); // the request's own error quotes the token
    });
    return parsePendingCertificate(parseReply(Json, reply), network);
  }
}
