import { startSandbox } from '@zerlin/sandbox';
import type { Address } from 'viem';
import { Zerlin } from '../src/index.ts';
import { answerInRounds } from '../test/waits.ts';

const collection = 200;

const everything = {
  content: true,
  owner: true,
  issuer: true,
  messageSenders: true,
  isRequestable: true,
  events: true,
  recover: true,
};

export async function readingCertificates(): Promise<string> {
  const sandbox = await startSandbox();
  const brand = await sandbox.brand('testnet');
  const wallets = await new Zerlin().init('testnet', { httpFetch: sandbox.httpFetch });
  const newWallet = () => wallets.fromRandomMnemonic();

  const watch = await brand.mint();
  await brand.event(watch);

  async function waits(query: object): Promise<string> {
    const { getCertificate } = newWallet().methods;
    const read = async () => {
      const rounds = await answerInRounds(sandbox, () => getCertificate(watch.id, watch.passphrase, query));
      return { waits: rounds.length, requests: sandbox.asked().length };
    };
    const first = await read();
    const second = await read();
    return `${first.waits} waits, the second ${second.waits} and ${(second.requests / first.requests).toFixed(2)} of its requests`;
  }

  async function readCollection(): Promise<string> {
    const wallet = newWallet();
    await brand.mintAll(Array.from({ length: collection }, () => ({ owner: wallet.address as Address })));
    await sandbox.calm();
    await wallet.methods.getMyCertificates();
    const { issuer, schemas } = sandbox.services;
    return `${issuer.asked('/published/*').length} time, ${schemas.asked().length} schemas`;
  }

  try {
    return [
      `First read of a certificate: ${await waits({ ...everything, zerlinEvents: true })} (at most 6)`,
      `The same without the issuer's events: ${await waits(everything)} (at most 6)`,
      `Identity fetched for ${collection} certificates of one brand: ${await readCollection()}`,
    ].join('\n');
  } finally {
    await sandbox.stop();
  }
}
