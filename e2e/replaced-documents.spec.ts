import type { Sandbox } from '@zerlin/sandbox';
import { expect } from 'vitest';
import { journey } from './journey.ts';

const host = 'mainnet.localhost';

/** Each lets the sandbox serve an old document, and returns how to replace it by a new one. */
const replacements = {
  async schema({ services }: Sandbox) {
    services.schemas.fail('/*', () => ({ type: 'object', properties: { name: { type: 'string' } } }));
    return async () => services.schemas.heal();
  },
  async identity(sandbox: Sandbox) {
    const { renewIdentity } = await sandbox.brand('mainnet');
    await renewIdentity({}, true);
    return () => renewIdentity({}, true);
  },
};

journey.for(Object.entries(replacements))(
  'A product is authentic though the browser has kept an old %s',
  async ([, keepOld], { openWallet, sandbox }) => {
    const { id, passphrase } = await (await sandbox.brand('mainnet')).mint();
    const replace = await keepOld(sandbox);
    const { page } = await openWallet('browser', { host, path: `/${id},${passphrase}` });
    const address = page.url();
    await page.locator('lib-product-heading button').waitFor();
    await replace();

    await page.goto('about:blank');
    await page.goto(address);

    await page.locator('lib-product-heading button:not(.invalid)', { hasText: 'Authentic' }).waitFor();
  },
);

journey.for(['contracts', 'schemas'] as const)(
  'A passport is whole though the browser has kept, for ever, a redirect in place of a file: %s',
  async (service, { openWallet, sandbox }) => {
    const { id, passphrase } = await (await sandbox.brand('mainnet')).mint();
    const gone = () => new Response(null, { status: 301, headers: { location: '/sandbox/gone' } });
    sandbox.services[service].fail('*', gone);
    const { page } = await openWallet('browser', { host, path: `/${id},${passphrase}` });
    const address = page.url();
    await expect.poll(() => sandbox.services[service].asked().length).toBeGreaterThan(0);
    sandbox.services[service].heal();

    await page.goto('about:blank');
    await page.goto(address);

    await page.locator('lib-product-heading button:not(.invalid)', { hasText: 'Authentic' }).waitFor();
  },
);
