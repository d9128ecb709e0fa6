import type { Phone } from '@zerlin/sandbox/phone';
import type { Sandbox } from '@zerlin/sandbox';
import { mnemonicToAccount } from 'viem/accounts';
import { describe, expect } from 'vitest';
import { journey } from './journey.ts';

const partner = 'https://partner.localhost';

/** Has the partner answer the phone: nothing else on this machine has an address of its own. */
const connectPartner = ({ page }: Phone, sandbox: Sandbox): Promise<unknown> =>
  page.context().route(`${partner}/**`, async (route) => {
    const url = route.request().url().replace(partner, `${sandbox.url}/sandbox/partner`);
    await route.fulfill({ response: await route.fetch({ url }) });
  });

const phraseOn = ({ memory }: Phone): string | undefined =>
  /[a-z]+( [a-z]+){11,}/.exec([...memory.secrets.values()].join('\n'))?.[0];

const pathOf = ({ page }: Phone): string => new URL(page.url()).pathname;

/** Opens a link as the phone's other apps do, and chooses a PIN, which the wallet asks for. */
async function followLink({ page }: Phone, path: string, parameters: Record<string, string>): Promise<void> {
  await page.evaluate((path) => {
    history.pushState(null, '', path);
    dispatchEvent(new PopStateEvent('popstate'));
  }, `${path}?${new URLSearchParams(parameters)}`);
}

async function choosePin({ page }: Phone): Promise<void> {
  for (const digit of '47114711') await page.getByRole('button', { name: digit, exact: true }).click();
}

describe('A partner’s link connects the wallet', () => {
  journey('to the account there', async ({ openWallet, sandbox }) => {
    const phone = await openWallet('android');
    const { page } = phone;
    await connectPartner(phone, sandbox);
    const { custodial, partner: partnerServer, analytics } = sandbox.services;
    const jwt = custodial.addCustomer();
    await expect.poll(() => phraseOn(phone)).toBeTruthy();
    const phrase = phraseOn(phone)!;
    const link = {
      jwt,
      address: mnemonicToAccount(phrase).address.toLowerCase(),
      callback: `${partner}/callback?a=1`,
      redirect: `${partner}/account`,
      certificateId: '12',
    };

    await followLink(phone, '/export-mnemonic', link);
    await choosePin(phone);
    await page.getByText('This action will connect your Zerlin Wallet').waitFor();
    await page.screenshot({ path: '/tmp/cust/export0.png' });
    expect(custodial.asked()).toEqual([]);

    await page.getByRole('button', { name: 'Connect my wallet' }).click();
    await page.getByText('Congratulations!').waitFor();
    await page.screenshot({ path: '/tmp/cust/export1.png' });
    expect(custodial.phraseOf(jwt)).toBe(phrase);
    const [told] = partnerServer.asked();
    expect(told!.body).toEqual(link);
    expect(Object.fromEntries(told!.query)).toEqual({ a: '1', ...link });

    await page.getByRole('button', { name: 'Go back to Corvanne' }).click();
    const opened = () => phone.calls.find(({ method }) => method === 'openUrl')?.options as { url: string } | undefined;
    await expect.poll(opened).toMatchObject({
      url: expect.stringMatching(/^https:\/\/partner\.localhost\/account\?zerlinAccessToken=/),
    });
    expect(phone.errors).toEqual([]);
  });
});
