import { HttpEventType, type HttpClient, type HttpInterceptorFn } from '@angular/common/http';
import { filter, firstValueFrom, map, tap, type Observable } from 'rxjs';
import * as v from 'valibot';

const defaultTimeout = 30_000;

/** Gives every request of `HttpClient` a timeout, unless its caller has set the `timeout` option. */
export const timeoutInterceptor: HttpInterceptorFn = (request, next) =>
  next(request.clone({ timeout: request.timeout ?? defaultTimeout }));

/** Sends the request and parses its reply. */
export async function fetchReply<Schema extends v.GenericSchema>(
  schema: Schema,
  request: Observable<unknown>,
): Promise<v.InferOutput<Schema>> {
  return parseReply(schema, await firstValueFrom(request));
}

/**
 * Sends a request once for all callers. A failure is forgotten after a minute, and not at once: while the server is
 * silent, each caller would wait for it again.
 */
export function askOnce<Reply>(ask: () => Promise<Reply>): () => Promise<Reply> {
  let reply: Promise<Reply> | undefined;
  return () => {
    if (reply) return reply;
    reply = ask();
    reply.catch(() => setTimeout(() => (reply = undefined), 60_000));
    return reply;
  };
}

interface BoundedTextOptions {
  /** In bytes. */
  longestReply?: number;
  timeout?: number;
  cache?: RequestCache;
  /** Sent by POST. */
  body?: unknown;
}

/** For a server that anybody can name. Fails as soon as the reply has more than `longestReply` bytes. */
export function fetchBoundedText(
  http: HttpClient,
  url: string,
  { longestReply = 100_000, ...options }: BoundedTextOptions = {},
): Observable<string> {
  const method = options.body === undefined ? 'GET' : 'POST';
  const request = { ...options, responseType: 'text', observe: 'events', reportDownloadProgress: true } as const;
  return http.request(method, url, request).pipe(
    tap((event) => {
      if (event.type === HttpEventType.DownloadProgress && event.loaded > longestReply) {
        throw new Error('The reply is too long');
      }
    }),
    filter((event) => event.type === HttpEventType.Response),
    map(({ body }) => body ?? ''),
  );
}

/** Like `v.parse`, but the error holds nothing of the reply: errors get logged, and a reply may hold a secret. */
export function parseReply<Schema extends v.GenericSchema>(schema: Schema, reply: unknown): v.InferOutput<Schema> {
  const result = v.safeParse(schema, reply, { abortEarly: true });
  if (result.success) return result.output;
  const [issue] = result.issues;
  throw new Error(`Unexpected reply: ${v.getDotPath(issue) ?? 'its body'} is missing or invalid`);
}

/** The schema of a list in which a malformed entry is left out, so that it does not take the others down. */
export const validEntriesOf = <Entry extends v.GenericSchema>(entry: Entry) =>
  v.pipe(
    v.array(v.unknown()),
    v.transform((entries) =>
      entries.flatMap((each): v.InferOutput<Entry>[] => {
        const result = v.safeParse(entry, each);
        return result.success ? [result.output] : [];
      }),
    ),
  );
