import { startSandbox, type Sandbox } from '@zerlin/sandbox';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { openSigner, propose } from '../../../../../test/sign-clients';
import { limitRights } from './app-rights';
import type { WalletConnectClients } from './clients';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await startSandbox();
});
afterAll(() => sandbox.stop());

it('hears an app though the relay does not confirm the end of the expired session of another one', async () => {
  const sign = await openSigner(sandbox);
  const auth = { requests: { keys: [] }, engine: {} } as unknown as WalletConnectClients['auth'];
  limitRights({ sign, auth });
  const expired = await propose(sandbox, sign);
  const { topic } = await expired.approve();
  const { approve, ask } = await propose(sandbox, sign);
  await approve();
  await sign.session.update(topic, { expiry: 1 });
  sandbox.services.relay.fail('irn_unsubscribe', 'silent');

  expired.ask().catch(() => undefined);
  const received = () => sign.core.history.values.map(({ request }) => request.method);
  await expect.poll(received).toContain('wc_sessionRequest');

  expect(await ask()).toBe('signed');
});
