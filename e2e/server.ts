import { createReadStream, statSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { createServer, request } from 'node:http';
import { connect, type AddressInfo, type Socket } from 'node:net';
import { extname, join } from 'node:path';
import { promisify } from 'node:util';
import { gzip } from 'node:zlib';

/** The files that are sent compressed, with their content types. */
const types: Record<string, string> = {
  '.css': 'text/css',
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript',
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
  '.wasm': 'application/wasm',
};

const isFile = (path: string): boolean => !!statSync(path, { throwIfNoEntry: false })?.isFile();

export interface WalletServer {
  url: string;
  close(): Promise<void>;
}

/** Serves the built wallet as a web server would, and passes `/sandbox/…` on to the sandbox, sockets included. */
export async function serveWallet(folder: string, sandboxUrl?: string): Promise<WalletServer> {
  if (!isFile(join(folder, 'index.html'))) {
    throw new Error('The wallet is not built yet: "npm test" builds it before the journeys.');
  }
  const compressed = new Map<string, Promise<Buffer>>();
  const server = createServer(async (incoming, reply) => {
    const path = new URL(incoming.url!, 'http://localhost').pathname;
    if (sandboxUrl && path.startsWith('/sandbox/')) {
      const { method, headers } = incoming;
      const forwarded = request(new URL(incoming.url!, sandboxUrl), { method, headers }, (answer) => {
        reply.writeHead(answer.statusCode!, answer.headers);
        answer.pipe(reply);
      });
      forwarded.on('error', () => reply.destroy());
      incoming.pipe(forwarded);
      return;
    }
    // Single-page app fallback: an HTML request for an unknown path gets index.html.
    const isPage = incoming.headers.accept?.includes('text/html');
    const file = [join(folder, path), ...(isPage ? [join(folder, 'index.html')] : [])].find(isFile);
    if (!file) {
      reply.writeHead(404).end();
      return;
    }
    const type = types[extname(file)];
    if (!type || !incoming.headers['accept-encoding']?.includes('gzip')) {
      reply.writeHead(200, { 'content-type': type ?? 'application/octet-stream' });
      createReadStream(file).pipe(reply);
      return;
    }
    if (!compressed.has(file)) compressed.set(file, readFile(file).then(promisify(gzip)));
    reply.writeHead(200, { 'content-type': type, 'content-encoding': 'gzip' }).end(await compressed.get(file));
  });
  const sockets = new Set<Socket>();
  server.on('upgrade', (incoming, socket: Socket, head) => {
    if (!sandboxUrl || !incoming.url!.startsWith('/sandbox/')) {
      socket.destroy();
      return;
    }
    const { hostname, port } = new URL(sandboxUrl);
    const onward = connect(Number(port), hostname, () => {
      const { rawHeaders } = incoming;
      const headers = rawHeaders.flatMap((name, i) => (i % 2 ? [] : [`${name}: ${rawHeaders[i + 1]}`]));
      onward.write([`GET ${incoming.url} HTTP/1.1`, ...headers, '', ''].join('\r\n'));
      onward.write(head);
      onward.pipe(socket).pipe(onward);
    });
    for (const [end, other] of [
      [socket, onward],
      [onward, socket],
    ] as const) {
      sockets.add(end);
      end.on('error', () => other.destroy());
      end.on('close', () => {
        sockets.delete(end);
        other.destroy();
      });
    }
  });
  await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready));
  return {
    url: `http://localhost:${(server.address() as AddressInfo).port}`,
    close: () =>
      new Promise((closed) => {
        server.close(() => closed());
        server.closeAllConnections();
        for (const socket of sockets) socket.destroy(); // upgraded connections are no longer the server's
      }),
  };
}
