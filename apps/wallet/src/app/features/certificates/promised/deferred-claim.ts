import { HttpErrorResponse, type HttpClient } from '@angular/common/http';
import { firstValueFrom } from 'rxjs';
import * as v from 'valibot';
import { isRefusal, isWebPage } from '../../../core/platform/failures';
import { fetchBoundedText } from '../../../core/platform/requests';

export interface DeferredClaimResult {
  success: boolean;
  /** The issuer's error code. */
  nmpError?: string;
}

/** An alert of the wallet shows the code, so a forger's server must not send sentences: they could ask for the phrase. */
const ErrorCode = v.pipe(v.string(), v.regex(/^[\w.-]{1,64}$/));
const Refusal = v.pipe(v.string(), v.parseJson(), v.object({ code: ErrorCode }));

/** Asks an issuer's server to transfer a certificate to `address`. */
export async function requestTransfer(
  http: HttpClient,
  server: string,
  claim: { tokenId: number; passphrase: string; address: string },
): Promise<DeferredClaimResult> {
  const base = (/^https?:\/\//.test(server) ? server : `https://${server}`).replace(/\/$/, '');
  try {
    const request = fetchBoundedText(http, `${base}/deferred/transfer`, { body: claim });
    const reply = await firstValueFrom(request);
    if (isWebPage(reply)) throw new Error('The reply is a web page');
    return { success: true };
  } catch (error) {
    const refusal = v.safeParse(Refusal, error instanceof HttpErrorResponse && error.error);
    const nmpError = refusal.success ? refusal.output.code : undefined;
    if (nmpError === 'nmp.back.deferredTransfer.pending') return { success: true };
    if (nmpError || isRefusal(error)) return { success: false, nmpError };
    throw new Error('Request failed', { cause: error });
  }
}
