import { createSecureServer } from 'node:http2';
import { request, type IncomingHttpHeaders } from 'node:http';
import type { AddressInfo } from 'node:net';

/** For "localhost", signed by itself. It protects nothing: browsers only speak HTTP/2 over TLS. */
const key = `-----BEGIN PRIVATE KEY-----
MIGHAgEAMBMGByqGSM49AgEGCCqGSM49AwEHBG0wawIBAQQgGA5hA/xDUE5kUXLg
8iG8RE7oaBIeCfin1hgp6tdw3/WhRANCAAQ4eDFO97JLiDPv/0cS1k6gNyD7xQHr
gQHevn6My7a2kxYCOl/EG+9MwlqDWam5TyNJCIXO2SwaPjyGlfR1C57Z
-----END PRIVATE KEY-----`;
const cert = `-----BEGIN CERTIFICATE-----
MIIBfjCCASWgAwIBAgIUElVBZnKVjgfaYV7ZoNfpVF6S/ngwCgYIKoZIzj0EAwIw
FDESMBAGA1UEAwwJbG9jYWxob3N0MCAXDTI2MTIyNzAxNDcwNFoYDzIxMjYxMjAz
MDE0NzA0WjAUMRIwEAYDVQQDDAlsb2NhbGhvc3QwWTATBgcqhkjOPQIBBggqhkjO
PQMBBwNCAAQ4eDFO97JLiDPv/0cS1k6gNyD7xQHrgQHevn6My7a2kxYCOl/EG+9M
wlqDWam5TyNJCIXO2SwaPjyGlfR1C57Zo1MwUTAdBgNVHQ4EFgQUC2cIt+04a2Zg
aVX+DSScg96IDIEwHwYDVR0jBBgwFoAUC2cIt+04a2ZgaVX+DSScg96IDIEwDwYD
VR0TAQH/BAUwAwEB/zAKBggqhkjOPQQDAgNHADBEAiAdxGww9yRqy2YU0hhjBUJu
+ZvrV9Vfs1Ev8kdzQxka3AIgB0TO4u29SMo6qeIulak3+IPaGBtwk0ypLeDWuDVu
P0U=
-----END CERTIFICATE-----`;

/** Headers that belong to one HTTP/1.1 connection. HTTP/2 refuses them. */
const ofConnection = ['connection', 'keep-alive', 'transfer-encoding'];

const withoutConnection = (headers: IncomingHttpHeaders): IncomingHttpHeaders =>
  Object.fromEntries(Object.entries(headers).filter(([name]) => !name.startsWith(':') && !ofConnection.includes(name)));

/** Passes a server's replies on by HTTP/2, as most web servers send them: a page's files all come at once. */
export async function serveByHttp2(target: string): Promise<{ port: number; close(): void }> {
  const server = createSecureServer({ key, cert }, (incoming, reply) => {
    const { method, headers, url } = incoming;
    const forwarded = request(new URL(url, target), { method, headers: withoutConnection(headers) }, (answer) => {
      reply.writeHead(answer.statusCode!, withoutConnection(answer.headers));
      answer.pipe(reply);
    });
    forwarded.on('error', () => reply.destroy());
    incoming.pipe(forwarded);
  });
  await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready));
  return { port: (server.address() as AddressInfo).port, close: () => void server.close() };
}
