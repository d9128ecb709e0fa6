import { once } from 'node:events';
import { Server as SocketServer } from 'socket.io';
import { expect, it, onTestFinished } from 'vitest';
import { Service, startServer } from './server.ts';

async function startShop() {
  const server = await startServer();
  onTestFinished(() => server.stop());
  const shop = new Service()
    .on('GET', '/watches/:name', ({ params, query }) => ({ name: params['name'], colour: query.get('colour') }))
    .rpc('/', ({ body }) => {
      if (body.method !== 'price') throw Object.assign(new Error('No such method'), { code: -32601 });
      return 12n;
    });
  server.add('/sandbox/shop', shop);
  const url = `${server.url}/sandbox/shop`;
  const call = (method: string) =>
    fetch(url, { method: 'POST', body: JSON.stringify({ jsonrpc: '2.0', id: '7', method }) });
  return { url, shop, call, look: () => fetch(`${url}/watches/Zia%C3%A9?colour=red`) };
}

it('answers JSON and JSON-RPC, and remembers what was asked', async () => {
  const { shop, call, look } = await startShop();

  expect(await (await look()).json()).toEqual({ name: 'Ziaé', colour: 'red' });
  expect(await (await call('price')).json()).toEqual({ jsonrpc: '2.0', id: '7', result: '12' });
  expect(await (await call('sell')).json()).toMatchObject({
    id: '7',
    error: { code: -32601, message: 'No such method' },
  });

  expect(shop.asked().map(({ method, name }) => `${method} ${name}`)).toEqual([
    'GET /watches/:name',
    'POST price',
    'POST sell',
  ]);
});

it('lets pages of other origins ask, with the headers they need', async () => {
  const { url } = await startShop();

  const { headers } = await fetch(url, {
    method: 'OPTIONS',
    headers: { 'access-control-request-method': 'PUT', 'access-control-request-headers': 'authorization,content-type' },
  });

  expect(headers.get('access-control-allow-origin')).toBe('*');
  expect(headers.get('access-control-allow-methods')).toBe('PUT');
  expect(headers.get('access-control-allow-headers')).toBe('authorization,content-type');
});

it('sends a file as plain web servers do', async () => {
  const { url, shop } = await startShop();
  shop.file('/prices.json', () => ({ watch: 12 }));
  const file = `${url}/prices.json`;

  const { headers } = await fetch(file);
  expect(headers.has('last-modified')).toBe(true);
  expect(headers.has('cache-control')).toBe(false);

  const again = { headers: { 'if-none-match': headers.get('etag')! } };
  expect((await fetch(file, again)).status).toBe(304);
  shop.fail('/prices.json', () => ({ watch: 13 }));
  expect((await fetch(file, again)).status).toBe(200);

  expect((await fetch(file, { method: 'OPTIONS' })).ok).toBe(false);
});

it('plays the faults that a test wishes, and no others', async () => {
  const { shop, call, look } = await startShop();

  shop.fail('/watches/:name', 503, 1);
  expect((await look()).status).toBe(503);
  expect((await look()).status).toBe(200);

  shop.fail('price', new Error('Closed on Mondays'));
  expect(await (await call('price')).json()).toMatchObject({ error: { message: 'Closed on Mondays' } });
  expect((await look()).status).toBe(200);

  shop.fail('price', () => ({ amount: 'much' }));
  expect(await (await call('price')).json()).toMatchObject({ result: { amount: 'much' } });

  shop.fail('*', 'cut off');
  await expect(look().then((reply) => reply.text())).rejects.toThrow();

  shop.fail('*', 'no JSON');
  await expect(look().then((reply) => reply.json())).rejects.toThrow(SyntaxError);

  let open!: () => void;
  let answered = false;
  shop.fail('*', { late: new Promise<void>((resolve) => (open = resolve)) }, 1);
  const late = look().finally(() => (answered = true));
  await call('price');
  expect(answered).toBe(false);
  open();
  expect((await late).status).toBe(200);

  shop.fail('price', 'silent');
  expect(await Promise.race([call('price'), look().then(() => 'still waiting')])).toBe('still waiting');
});

it('ends the connections of a socket server too when it stops', async () => {
  const server = await startServer();
  const sockets = new SocketServer(server.http);
  const socket = new WebSocket(`${server.url}/socket.io/?EIO=4&transport=websocket`);
  await once(sockets.engine, 'connection');

  const closed = once(socket, 'close');
  await server.stop();
  await closed;
});
