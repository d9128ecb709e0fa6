import { gweiToWei } from '../../../libs/chain-client/units.ts';
import { withTimeout } from '../../../libs/promise/with-timeout.ts';
import { Service } from '../../service.ts';

/**
 * In milliseconds. Only where a price is configured, and no shorter: that price can be too low for the chain, so a slow
 * answer is better.
 */
const timeLimit = 10_000;

/** The gas price of the wallet's transactions, in wei. */
export class GasStationService extends Service<'configuration' | 'http'> {
  /** What the network's gas station says, else the configured price. */
  readonly fetchGas = async (): Promise<number | string | undefined> => {
    const { gasStationURL, transactionOptions } = this.services.configuration.zerlinConfiguration;
    if (!gasStationURL) return transactionOptions.gasPrice;
    try {
      const answer = this.getGasFromGasPrice(gasStationURL);
      return await ((transactionOptions.gasPrice ?? -1) < 0 ? answer : withTimeout(timeLimit, answer));
    } catch (error) {
      console.error(`unable to fetch data from gas station ${gasStationURL}`);
      console.error(error);
      return transactionOptions.gasPrice;
    }
  };

  /** The station's standard price plus 20%, so that the transaction isn't stuck when prices rise. */
  readonly getGasFromGasPrice = async (gasStationURL: string): Promise<string> => {
    const { standard } = (await this.services.http.fetch(gasStationURL)) as { standard: number | string };
    return String((BigInt(gweiToWei(standard)) * 12n) / 10n);
  };
}
