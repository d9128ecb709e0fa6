import { createServer } from 'node:http';
import { once } from 'node:events';
import { afterEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { ZerlinHttpClient, isRefusedRead, type HttpFetch } from './http-client.ts';

const endpoint = 'https://issuer.example/rpc';

const answering = (reply: unknown) => {
  const httpFetch = vi.fn<HttpFetch>().mockResolvedValue(reply);
  return { httpFetch, client: new ZerlinHttpClient().setHttpFetch(httpFetch) };
};

describe('A call to an issuer’s server', () => {
  it.each([
    ['a JSON string', '{"name":"Watch"}', { name: 'Watch' }],
    ['a record', { name: 'Watch' }, { name: 'Watch' }],
    ['the empty text', '', ''],
    ['false', false, false],
    ['null', null, null],
  ])('gives the result decoded: %s', async (_, result, decoded) => {
    const { client } = answering({ jsonrpc: '2.0', id: '1', result });

    expect((await client.RPCCall(endpoint, 'certificate.read', {})).result).toEqual(decoded);
  });

  it.each([{}, { id: '1' }, { jsonrpc: '2.0' }])('can have no result: %j', async (reply) => {
    expect(await answering(reply).client.RPCCall(endpoint, 'certificate.create', {})).toEqual(reply);
  });

  it('fails with what the server says is wrong, whatever else it sends', async () => {
    const { client } = answering({ result: 'true', error: { code: 403, message: 'not yours' } });

    await expect(client.RPCCall(endpoint, 'certificate.read', {})).rejects.toThrow(
      '{"code":403,"message":"not yours"}',
    );
  });

  it.each(['<html>Please come back later</html>', '', null, { status: 'ok' }])(
    'fails when the answer is not JSON-RPC: %j',
    async (answer) => {
      await expect(answering(answer).client.RPCCall(endpoint, 'certificate.create', {})).rejects.toThrow('no JSON-RPC');
    },
  );

  // The expected ids come from a separate implementation with arbitrary-precision integers.
  it.each([
    [{ certificateId: 42, note: 'a "quoted" é/' }, '199659965'],
    [{ note: 'a "quoted" é/', certificateId: 42 }, '36682163'],
  ])('has an id that follows from the endpoint and the parameters as written: %o', async (params, id) => {
    const { client, httpFetch } = answering({ result: 'true' });

    await client.RPCCall(endpoint, 'certificate.read', params);

    const request = {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      data: { jsonrpc: '2.0', method: 'certificate.read', params, id },
    };
    expect(httpFetch).toHaveBeenCalledWith(endpoint, request, { isBounded: true });
  });
});

it.each([
  ['names an error', Response.json({ error: { message: 'There is no such message' } }), true],
  ['answers 404', Response.json({}, { status: 404 }), true],
  ['is busy', Response.json({}, { status: 429 }), false],
  ['is down', Response.json({}, { status: 500 }), false],
  ['is behind a login page', new Response('<html></html>'), false],
])('A server that %s has refused the read, or not', async (_, reply, isRefused) => {
  vi.stubGlobal('fetch', async () => reply);
  onTestFinished(() => void vi.unstubAllGlobals());

  const error: unknown = await new ZerlinHttpClient().RPCCall(endpoint, 'message.read', {}).catch((it: unknown) => it);

  expect(error).toBeInstanceOf(Error);
  expect(isRefusedRead(error)).toBe(isRefused);
});

describe('A request', () => {
  afterEach(() => {
    vi.restoreAllMocks();
    vi.unstubAllGlobals();
  });

  it('goes to the URL that the interceptor returns', async () => {
    const { client, httpFetch } = answering('fine');
    client.setRequestInterceptor((url) => ({ url: `https://proxy.example/?${url}`, config: { method: 'PUT' } }));

    await client.fetch('https://a.example');

    expect(httpFetch).toHaveBeenCalledWith('https://proxy.example/?https://a.example', { method: 'PUT' }, undefined);
  });

  it('leaves no credentials in the log when it can’t be made', async () => {
    const warn = vi.spyOn(console, 'warn').mockReturnValue();
    const client = new ZerlinHttpClient().setHttpFetch(() => {
      throw new Error('no network');
    });
    const config = {
      headers: { authorization: 'Bearer secret' },
      data: { params: { authentification: { signature: 'secret' }, certificateId: 42 } },
    };

    await expect(client.fetch(endpoint, config)).rejects.toThrow('no network');

    expect(warn).toHaveBeenCalledWith('Error on fetch', endpoint, expect.anything());
    expect(JSON.stringify(warn.mock.calls)).toContain('42');
    expect(JSON.stringify(warn.mock.calls)).not.toContain('secret');
  });

  it('has a content type only with a body, since browsers need a server’s permission for it', async () => {
    const send = vi.fn<typeof fetch>(async () => Response.json([]));
    vi.stubGlobal('fetch', send);
    const client = new ZerlinHttpClient();

    await client.fetch('https://a.example');
    await client.fetch('https://a.example', { ...ZerlinHttpClient.defaultConfig, method: 'POST', data: {} });

    const types = send.mock.calls.map(([, request]) => new Headers(request?.headers).get('Content-Type'));
    expect(types).toEqual([null, 'application/json']);
  });

  it('times out when the server stays silent, and fails on an error status', async () => {
    const server = createServer((request, reply) => {
      if (request.url === '/missing') reply.writeHead(404).end('{}');
    }).listen(0, '127.0.0.1');
    await once(server, 'listening');
    const address = server.address() as { port: number };
    const client = new ZerlinHttpClient();

    await expect(client.fetch(`http://127.0.0.1:${address.port}/missing`)).rejects.toThrow('404');
    client.timeLimit = 50;
    await expect(client.fetch(`http://127.0.0.1:${address.port}/silent`)).rejects.toThrow(/timeout/i);
    server.closeAllConnections();
    server.close();
  });
});
