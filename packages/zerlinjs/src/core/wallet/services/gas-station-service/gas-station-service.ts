import { gweiToWei } from '../../../libs/chain-client/units.ts';
import { withTimeout } from '../../../libs/promise/with-timeout.ts';
import { Service } from '../../service.ts';

/** In milliseconds. */
const timeLimit = 10_000;

/** The gas price of the wallet's transactions, in wei. */
export class GasStationService extends Service<'chain' | 'configuration' | 'http'> {
  /** What the network's gas station says, else its node. Without a station it is the configured price. */
  readonly fetchGas = async (): Promise<number | string | undefined> => {
    const { gasStationURL, transactionOptions } = this.services.configuration.zerlinConfiguration;
    if (!gasStationURL) return transactionOptions.gasPrice;
    try {
      return await withTimeout(timeLimit, this.getGasFromGasPrice(gasStationURL));
    } catch (error) {
      console.error(`unable to fetch data from gas station ${gasStationURL}`);
      console.error(error);
      return this.askNode(transactionOptions.gasPrice);
    }
  };

  readonly getGasFromGasPrice = async (gasStationURL: string): Promise<string> => {
    // A browser would hold back the next request to this address until an abandoned one ends.
    const reply = await this.services.http.fetch(gasStationURL, undefined, { timeLimit });
    const { standard } = reply as { standard: number | string };
    const price = String(standard).replace(/(\.\d{9})\d+$/, '$1'); // cut to whole wei
    return withMargin(gweiToWei(price));
  };

  /** The configured price if the node names a lower one, or none. */
  private async askNode(configured = -1): Promise<number | string> {
    try {
      const price = withMargin(await this.services.chain.web3.getGasPrice());
      return Number(price) > configured ? price : configured;
    } catch {
      return configured;
    }
  }
}

/** Adds 20%, so that the transaction isn't stuck when prices rise. */
const withMargin = (price: string): string => String((BigInt(price) * 12n) / 10n);
