import { NodeError } from '@zerlin/zerlinjs/kit';
import { otherAddress } from './wallets';

/** Empty if the contract refuses to answer. */
type Answer = (certificateId?: string) => Promise<string>;
interface Question {
  call: () => Promise<string>;
}

/** The part of the SDK's wallet that tells who owns and who issued a certificate. */
export function partiesDouble(ownerOf: Answer, issuerOf: Answer = async () => otherAddress) {
  const ask = async (answer: Promise<string>): Promise<string> => {
    if (await answer) return answer;
    throw new NodeError({ message: 'execution reverted' });
  };
  const question =
    (answer: Answer) =>
    (id?: string): Question => ({ call: () => ask(answer(id)) });
  return {
    contracts: { smartAssetContract: { methods: { ownerOf: question(ownerOf), issuerOf: question(issuerOf) } } },
    web3: {
      callPair: (questions: readonly Question[]) => questions.map(({ call }) => call()),
      getBlockNumber: () => Promise.reject(new Error('The node is down')),
    },
  };
}
