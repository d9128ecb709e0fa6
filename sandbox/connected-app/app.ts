/*
 * Pairs with a wallet over WalletConnect and sends it signing requests by hand. The top-level
 * awaits fix the order: the provider starts, a kept session is reused or a new one is made with a
 * pairing code, and only then are the account and the chain list filled in. After that, each
 * submitted form picks an entry of `actions`, which goes to the wallet through `ask` and ends as
 * text in the page's output.
 */
import { UniversalProvider } from '@walletconnect/universal-provider';
import QRCode from 'qrcode';
import {
  recoverMessageAddress,
  recoverTypedDataAddress,
  serializeTypedData,
  toHex,
  type Address,
  type Hex,
} from 'viem';

const chains = { 1: 'Ethereum', 137: 'Polygon', 99: 'The main network', 77: 'The test network' };
const methods = ['personal_sign', 'eth_signTypedData_v4', 'eth_sendTransaction'];

const find = <Type extends HTMLElement>(selector: string): Type => document.querySelector<Type>(selector)!;
const tell = (text: string): void => void (find('output').textContent = text);

const provider = await UniversalProvider.init({
  projectId: 'da'.repeat(16),
  relayUrl: `${location.origin.replace('http', 'ws')}/sandbox/relay`,
  telemetryEnabled: false,
  customStoragePrefix: 'harbour', // the wallet's client uses the same database
  metadata: {
    name: 'Harbour',
    description: 'An exchange for things at sea',
    url: location.origin,
    icons: [`${location.origin}/sandbox/media/square-logo.svg`],
  },
});

// Else the library first asks a server of its vendor to vouch for this page.
Object.assign(provider.client.core.verify, { register: async () => undefined });

provider.on('display_uri', async (uri: string) => {
  find('textarea').textContent = uri;
  find<HTMLImageElement>('#code img').src = await QRCode.toDataURL(uri, { margin: 2, scale: 6 });
  find('#code').hidden = false;
});
// When the wallet ends the session, a reload brings the page back to `connect` with a fresh code.
provider.on('session_delete', () => location.reload());

find('#copy').addEventListener('click', () => navigator.clipboard.writeText(find('textarea').textContent));

async function connect(): Promise<void> {
  // The chains are only offered as optional, so a wallet may accept some of them and still
  // connect.
  const eip155 = { chains: Object.keys(chains).map((id) => `eip155:${id}`), methods, events: ['chainChanged'] };
  // A code is valid for five minutes. A refusal, too, needs a new one.
  while (!provider.session) {
    // A failed attempt is shown and swallowed, so the loop asks again, and `display_uri` then
    // replaces the old code.
    await provider.connect({ optionalNamespaces: { eip155 } }).catch((error: Error) => tell(error.message));
  }
  find('#code').hidden = true;
}

if (!provider.session) await connect();
/**
 * Each account reads like `eip155:77:0xabc`, split into namespace, chain id and address. The chain
 * list thus holds what the wallet accepted, not all of `chains`.
 */
const accounts = provider.session!.namespaces['eip155']!.accounts.map((account) => account.split(':'));
const address = accounts[0]![2] as Address;
find('#account').textContent = address;
find('#chain').append(...accounts.map(([, id]) => new Option(chains[Number(id) as keyof typeof chains], id)));
find('#session').hidden = false;

const typedData = {
  domain: { name: 'Harbour', version: '1' },
  types: {
    EIP712Domain: [
      { name: 'name', type: 'string' },
      { name: 'version', type: 'string' },
    ],
    Order: [
      { name: 'ship', type: 'string' },
      { name: 'tons', type: 'uint256' },
    ],
  },
  primaryType: 'Order',
  message: { ship: 'Albatross', tons: 40n },
} as const;

const ask = (method: string, ...params: unknown[]): Promise<Hex> =>
  provider.request({ method, params }, `eip155:${find<HTMLSelectElement>('#chain').value}`);

const actions: Record<string, () => Promise<string>> = {
  async message() {
    const message = 'Harbour wants to know who you are.';
    const signature = await ask('personal_sign', toHex(message), address);
    return `Signed by ${await recoverMessageAddress({ message, signature })}`;
  },
  async typedData() {
    // The address comes first here, but second in `personal_sign`. The serializer also copes with
    // the bigint `40n`, on which plain `JSON.stringify` throws.
    const signature = await ask('eth_signTypedData_v4', address, serializeTypedData(typedData));
    return `Signed by ${await recoverTypedDataAddress({ ...typedData, signature })}`;
  },
  async transaction() {
    const harbour = `0x${'da'.repeat(20)}`;
    // 10n ** 16n wei is 0.01 coin.
    return `Sent: ${await ask('eth_sendTransaction', { from: address, to: harbour, value: toHex(10n ** 16n) })}`;
  },
  async leave() {
    await provider.disconnect();
    location.reload();
    return '';
  },
};

find('form').addEventListener('submit', async (event) => {
  event.preventDefault();
  tell('Waiting for the wallet …');
  // The name of the pressed button selects the action, so the buttons' names must match the keys
  // of `actions`.
  const action = actions[(event.submitter as HTMLButtonElement).name]!;
  tell(await action().catch(({ message }: Error) => `Not done: ${message}`));
});
