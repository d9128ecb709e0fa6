/// <reference lib="dom" />
import { IframeConnectClient, IframeConnectClientEvent } from '@zerlin/iframe-connect';
import { formatEther, parseEther, toHex } from 'viem';

const wallet = new IframeConnectClient(); // before anything else: the handshake comes as soon as the page has loaded

const element = (id: string): HTMLElement => document.getElementById(id)!;

/** Asks the wallet's node. */
async function ask<Result>(method: string, ...params: unknown[]): Promise<Result> {
  // Two failures are told apart: no reply at all means that no wallet answers, while an `error` in
  // the reply comes from the node. Both become exceptions, so callers see only results.
  const reply = (await wallet.rpc({ method, params })) as { result: Result; error?: { message: string } } | null;
  if (!reply) throw new Error('No wallet is connected');
  if (reply.error) throw new Error(reply.error.message);
  return reply.result;
}

/**
 * Stays empty until `showAccount` runs; the last `catch` uses this to tell whether a wallet was
 * ever found.
 */
let account = '';

async function showAccount(address: string, chainId: number): Promise<void> {
  account = address;
  element('account').textContent = address;
  element('chain').textContent = `Chain ${chainId}`;
  document.body.className = 'connected';
  await showBalance();
}

async function showBalance(): Promise<void> {
  const balance = await ask<string>('eth_getBalance', account, 'latest');
  // The balance arrives as hex wei. Converting to a number loses digits, which is fine for a
  // display of four decimals but not for calculating.
  element('balance').textContent = Number(formatEther(BigInt(balance))).toLocaleString('en', {
    maximumFractionDigits: 4,
  });
}

async function receiptOf(hash: string): Promise<{ status: string; blockNumber: string }> {
  // 60 tries with pauses of 500 ms give a transaction about 30 seconds to be mined. A missing
  // receipt is null, not an error.
  for (let tries = 0; tries < 60; tries++) {
    const receipt = await ask<{ status: string; blockNumber: string } | null>('eth_getTransactionReceipt', hash);
    if (receipt) return receipt;
    await new Promise((resume) => setTimeout(resume, 500));
  }
  throw new Error('The transaction is still pending');
}

/** What each form does with its fields. The text that it returns is shown below the form. */
const actions: Record<string, (fields: Record<string, string>) => Promise<string>> = {
  async sign({ message = '' }) {
    const { signature } = (await wallet.sign({ dataToSign: message })) as { signature: string };
    return signature;
  },

  async send({ to, amount = '' }) {
    const tx = { to, value: toHex(parseEther(amount)) };
    // The wallet only signs. The page itself then submits the raw transaction through the wallet's
    // node, so a hash exists before the receipt is polled.
    const { rawTransaction } = (await wallet.signTx({ tx, timeoutMs: 15_000 })) as { rawTransaction: string };
    const hash = await ask<string>('eth_sendRawTransaction', rawTransaction);
    const { status, blockNumber } = await receiptOf(hash);
    await showBalance();
    // A mined transaction can still have failed, so the status decides the word. The block number
    // is hex: `0x1f` is shown as 31.
    return `${status === '0x1' ? 'Sent' : 'Failed'} in block ${BigInt(blockNumber)}: ${hash}`;
  },

  async note({ note = '' }) {
    await wallet.persist({ key: 'note', value: note });
    return 'Kept by the wallet';
  },
};

for (const form of document.forms) {
  const result = form.querySelector('output')!;
  const button = form.querySelector('button')!;
  form.addEventListener('submit', async (event) => {
    event.preventDefault();
    // Keeps a second submit from starting while the first still waits for the wallet.
    button.disabled = true;
    result.className = '';
    result.textContent = '…';
    try {
      const fields = Object.fromEntries(new FormData(form)) as Record<string, string>;
      // The form's id selects the action and the field names become its arguments, so the HTML
      // must use the same names as `actions`.
      result.textContent = await actions[form.id]!(fields);
    } catch (error) {
      result.className = 'failure';
      result.textContent = (error as Error).message;
    }
    button.disabled = false;
  });
}

async function showNote(): Promise<void> {
  const kept = await wallet.load({ key: 'note' });
  if (kept?.success) document.querySelector<HTMLInputElement>('[name=note]')!.value = kept.value;
}

// The wallet introduces itself once. A page that is reloaded in the same frame goes on with what it knows.
const introduced = new Promise<[string, number]>((resolve, reject) => {
  wallet.on(IframeConnectClientEvent.OnHandshakeSuccess, (address, chainId) => resolve([address, chainId]));
  wallet.on(IframeConnectClientEvent.OnHandshakeFail, reject);
  const known = sessionStorage.getItem('wallet');
  // Waits two seconds for a handshake, then falls back to the facts stored before a reload. A
  // promise settles once, so this has no effect if the handshake was first.
  setTimeout(() => (known ? resolve(JSON.parse(known)) : reject(new Error('Nobody lends a wallet'))), 2000);
});

try {
  const facts = await introduced;
  sessionStorage.setItem('wallet', JSON.stringify(facts));
  await Promise.all([showAccount(...facts), showNote()]);
} catch {
  // If only a later request failed, the account is already set and the page stays connected.
  if (!account) document.body.className = 'alone';
}
