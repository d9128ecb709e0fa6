import { HttpClient } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import type { Network } from '@zerlin/deployment';
import type { Observable } from 'rxjs';
import * as v from 'valibot';
import { environment } from '../../../environments/environment';
import { fetchReply } from '../../core/platform/requests';

const CreateReply = v.looseObject({ address: v.string() });
const ExportReply = v.looseObject({ cipher: v.string() });

/** The API of the maker's custodial wallets. The partner's JWT identifies the customer. */
@Injectable({ providedIn: 'root' })
export class ZerlinCustodialService {
  private readonly http = inject(HttpClient);

  /** Uploads the recovery phrase. The reply has the address of the wallet that the service now holds. */
  exportMnemonicToZerlinCustodial(jwtAuth: string, mnemonic: string, network: Network): Promise<{ address: string }> {
    return fetchReply(CreateReply, this.post('/wallet/create', jwtAuth, { mnemonic }, network));
  }

  /** Downloads the recovery phrase. `cipher` is the phrase encrypted for `pubKey`, in base64. */
  exportZerlinCustodialToMnemonic(jwtAuth: string, pubKey: JsonWebKey, network: Network): Promise<{ cipher: string }> {
    return fetchReply(ExportReply, this.post('/wallet/export/', jwtAuth, { pubKey }, network));
  }

  private post(path: string, jwtAuth: string, body: object, network: Network): Observable<unknown> {
    const base = environment.zerlinCustodial.url.replace(':network', network === 'zerlintestnet' ? 'testnet' : network);
    return this.http.post(base + path, body, { headers: { authorization: `Bearer ${jwtAuth}` } });
  }
}
