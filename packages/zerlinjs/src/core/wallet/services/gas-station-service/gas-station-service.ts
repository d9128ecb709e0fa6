import { gweiToWei } from '../../../libs/chain-client/units.ts';
import { Service } from '../../service.ts';

/** The gas price of the wallet's transactions, in wei. */
export class GasStationService extends Service<'configuration' | 'http'> {
  /** What the network's gas station says, else the configured price. */
  readonly fetchGas = async (): Promise<number | string | undefined> => {
    const { gasStationURL, transactionOptions } = this.services.configuration.zerlinConfiguration;
    if (!gasStationURL) return transactionOptions.gasPrice;
    try {
      return await this.getGasFromGasPrice(gasStationURL);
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
