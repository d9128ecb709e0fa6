import { HttpClient, HttpErrorResponse } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { parseDocument } from '@zerlin/zerlinjs/document';
import { fileAddressOf, lineOf } from '@zerlinprivate/wallet-shared-components/display';
import { firstValueFrom } from 'rxjs';
import * as v from 'valibot';
import { fetchBoundedText, parseReply, validEntriesOf } from '../../core/platform/requests';

const text = v.fallback(v.optional(v.string()), undefined);
const line = v.pipe(
  text,
  v.transform((value) => lineOf(value)),
);
const picture = v.pipe(
  text,
  v.transform((address) => fileAddressOf(address)),
);

/** A member of the wrong type is missing. */
const Entry = v.object({
  title: line,
  subtitle: line,
  /** The kind of entry, such as "Materials". */
  type: line,
  category: line,
  avatar: picture,
  detail: v.fallback(
    v.optional(
      v.object({
        /** HTML. */
        htmlPage: text,
        description: text,
        imgurl: picture,
      }),
    ),
    undefined,
  ),
});

/** Leaves out an entry that says and shows nothing. */
const PublishedEntry = v.pipe(
  Entry,
  v.check(({ title, subtitle, detail }) => [title, subtitle, ...Object.values(detail ?? {})].some(Boolean)),
);
export type TransparencyEntry = v.InferOutput<typeof Entry>;

/** In bytes. */
const longestReply = 2_000_000;

/** Reads the document in which a brand tells how a product was made. */
@Injectable({ providedIn: 'root' })
export class TransparencyService {
  private readonly http = inject(HttpClient);

  /**
   * Rejects if there is no such document. It is not cached, because a browser lets a second request for a cacheable
   * address wait for the first, which may never be answered.
   */
  readonly fetchDocument = async (url: string): Promise<TransparencyEntry[]> => {
    const request = fetchBoundedText(this.http, url.replace(/^http:/i, 'https:'), { longestReply, cache: 'no-store' });
    return firstValueFrom(request).then(entriesOf).catch(entriesOfErrorReply);
  };
}

const entriesOf = (reply: string): TransparencyEntry[] =>
  parseReply(validEntriesOf(PublishedEntry), parseDocument(reply));

/** Some servers send a document with an error status. Throws the error if its reply is none. */
function entriesOfErrorReply(error: unknown): TransparencyEntry[] {
  try {
    if (error instanceof HttpErrorResponse && typeof error.error === 'string') return entriesOf(error.error);
  } catch {
    // An ordinary error page.
  }
  throw error;
}
