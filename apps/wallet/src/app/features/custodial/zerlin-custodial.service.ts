import { HttpClient } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import type { Network } from '@zerlin/deployment';
import { firstValueFrom } from 'rxjs';
import { environment } from '../../../environments/environment';

/** What a custodial wallet may answer: whoever asks looks whether it is there. */
type Reply<Member extends string> = Partial<Record<Member, unknown>> | null;

/** The maker's custodial wallets. A partner's token tells whose wallet is meant. */
@Injectable({ providedIn: 'root' })
export class ZerlinCustodialService {
  private readonly http = inject(HttpClient);

  /** Hands the recovery phrase over. The reply has the address of the wallet that the service holds now. */
  exportMnemonicToZerlinCustodial(jwtAuth: string, mnemonic: string, network: Network): Promise<Reply<'address'>> {
    return this.post('/wallet/create', jwtAuth, { mnemonic }, network);
  }

  /** Asks for the recovery phrase. The reply has it, in base64, encrypted for the key. */
  exportZerlinCustodialToMnemonic(jwtAuth: string, pubKey: JsonWebKey, network: Network): Promise<Reply<'cipher'>> {
    return this.post('/wallet/export/', jwtAuth, { pubKey }, network);
  }

  private post<T>(path: string, jwtAuth: string, body: object, network: Network): Promise<T> {
    const base = environment.zerlinCustodial.url.replace(':network', network === 'zerlintestnet' ? 'testnet' : network);
    const headers = { authorization: `Bearer ${jwtAuth}` };
    return firstValueFrom(this.http.post<T>(base + path, body, { headers, timeout: 30_000 }));
  }
}
