import type { ISignClient } from '@walletconnect/types';

interface Proposal {
  /** The topic of the code by which the user has connected the app. The proposal came on it. */
  topic: string;
  payload: { params: object };
}

const ignore = async (): Promise<void> => undefined;

/**
 * Only the user may open a session, and only the wallet change one. The library lets the app do both: it can play the
 * part of a wallet, to which this one had proposed a session.
 */
export function limitRights({ core, engine }: ISignClient): void {
  const { onSessionProposeRequest: propose } = engine as unknown as {
    onSessionProposeRequest(proposal: Proposal): Promise<void>;
  };
  Object.assign(engine, {
    onSessionUpdateRequest: ignore,
    onSessionProposeResponse: ignore,
    onSessionSettleRequest: ignore,
    onSessionAuthenticateRequest: ignore, // it would be kept for as long as the app likes; the app also proposes a session
    onSessionProposeRequest: async (proposal: Proposal): Promise<void> => {
      const { topic, payload } = proposal;
      if (!core.pairing.pairings.keys.includes(topic)) return;
      // An app that chose the topic itself would count as a new app at each question, and never be disconnected.
      await propose({ ...proposal, payload: { ...payload, params: { ...payload.params, pairingTopic: topic } } });
    },
  });
}
