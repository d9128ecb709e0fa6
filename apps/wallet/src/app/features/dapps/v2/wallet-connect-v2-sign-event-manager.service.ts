/*
 * Turns the events of a WalletConnect session into questions to the user and sends the app the
 * outcome. A proposal is either approved with accounts built from the wallet's present address, or
 * rejected with a reason. A supported request becomes a `Task`, which `answer` takes through a
 * fixed order: prepare, check the grant, ask, clear the pending entry, check again, carry out.
 * Errors on that path become the app's error answer, and `respond` delivers whichever answer
 * results.
 */
import { Injectable, inject } from '@angular/core';
import type { EngineTypes, SessionTypes, SignClientTypes } from '@walletconnect/types';
import { getSdkError } from '@walletconnect/utils';
import { isSameAddress } from '@zerlin/zerlinjs/addresses';
import { ReplaySubject, filter, fromEvent, merge, type Observable } from 'rxjs';
import type { Address } from 'viem';
import { ZerlinService } from '../../../core/account/zerlin.service';
import { getProviderOfChain } from '../signing/chain-utils';
import {
  estimateGas,
  gweiToWei,
  hasUsablePrice,
  readTransaction,
  type DappTransaction,
} from '../signing/dapp-transaction';
import { GasStationService } from '../signing/gas-station.service';
import { readTypedData } from '../signing/typed-data';
import { addressMismatch } from '../signing/signer';
import type { WalletConnectClients } from './clients';
import { codeOf, endOfSession } from './end-session';
import { readPeer } from './peer';
import { termsOf, type SessionTerms } from './session-terms';
import { readSignRequest } from './sign-request';
import { WalletConnectV2EventManager, chainIdOf, reasonOf, untilDelivered } from './wallet-connect-v2-event-manager';
import type { Asker } from './wallet-connect-v2-modal.service';

type SessionProposal = SignClientTypes.EventArguments['session_proposal'];
type SessionRequest = SignClientTypes.EventArguments['session_request'];
type Answer = EngineTypes.RespondParams['response'];

/** A request that the wallet can carry out. */
interface Task {
  /** The account that the app has named, if any. */
  signer?: string;
  /**
   * Comes before `carryOut`. For a transaction, the question is also where gas and price are
   * filled in, and `carryOut` then signs that completed version.
   */
  ask(asker: Asker): Promise<boolean>;
  /** Gives what the app gets: a signature, a signed transaction or a transaction's hash. */
  carryOut(): Promise<string>;
}

/** Answers the apps that want a session, and what they ask for in it. */
@Injectable({ providedIn: 'root' })
export class WalletConnectV2SignEventManager extends WalletConnectV2EventManager {
  private readonly gasStation = inject(GasStationService);
  private readonly zerlin = inject(ZerlinService);

  /**
   * A session that is settled and confirmed returns early. The other paths, a refusal or an error,
   * fall through to the `reject` at the end with the `reason` set by then.
   */
  async handleSessionProposalEvent({ id, params, verifyContext }: SessionProposal): Promise<void> {
    const { sign, unconfirmed } = await this.utils.getClient();
    const peer = readPeer(params.proposer, verifyContext);
    // Fires for any proposal that expires, hence the filter by `id` where the modal gets it.
    const $expired = fromEvent<{ id: number }>(sign.events, 'proposal_expire');
    let reason = getSdkError('USER_REJECTED');
    let approved = false;
    try {
      const terms = termsOf(params);
      approved = await this.modalService.askToConnect(
        { peer, code: params.pairingTopic, $ended: $expired.pipe(filter((it) => it.id === id)) },
        terms,
      );
      if (approved) {
        const relayProtocol = params.relays?.[0]?.protocol;
        const isAwaited = () => sign.proposal.keys.includes(id);
        // Set by `approve` and read afterwards, to look the new session up in `unconfirmed`.
        let topic = '';
        const approve = async (): Promise<void> => {
          // The address is read here and not when the proposal came in, so the session names the
          // account that the wallet has once the user has agreed.
          const namespaces = withAccounts(terms, await this.zerlin.waitForAddress());
          ({ topic } = await sign.approve({ id, namespaces, relayProtocol }));
        };
        await this.modals.tellWhileUnconfirmed(untilDelivered(approve, isAwaited));
        // The app may have said that it is connected.
        if (unconfirmed.has(topic)) throw new Error('The relay has not confirmed the session');
        return;
      }
    } catch (error) {
      console.warn('[WCV2] No session was opened', error);
      reason = getSdkError('SESSION_SETTLEMENT_FAILED');
      // Only a user who agreed expects a session and is told of the failure. It isn't awaited, so
      // the app's rejection doesn't wait for the message.
      if (approved) void this.modalService.tellFailure(peer, error);
    }
    await sign.reject({ id, reason }).catch((error: unknown) => console.warn('[WCV2] The proposal has ended', error));
  }

  async handleSessionRequestEvent(event: SessionRequest): Promise<void> {
    switch (event.params.request.method) {
      case 'personal_sign':
      // Handled like `personal_sign`: the message goes to `signPersonalMessage` too.
      case 'eth_sign':
        return this.handleSignMessage(event);
      case 'eth_signTypedData':
      case 'eth_signTypedData_v3':
      case 'eth_signTypedData_v4':
        return this.handleSignTypedData(event);
      case 'eth_signTransaction':
        return this.handleSignTransaction(event);
      case 'eth_sendTransaction':
        return this.handleSendTransaction(event);
      default:
        // The user isn't asked. Only the message of the SDK's error is used, as
        // `rejectEIP155Request` sets its own code.
        return this.respond(event, this.utils.rejectEIP155Request(event, getSdkError('UNSUPPORTED_METHODS')));
    }
  }

  handleSignMessage(event: SessionRequest): Promise<void> {
    // The task is built within the `try` of `answer`, so a request that can't be read becomes an
    // error answer and opens no modal.
    return this.answer(event, async () =>
      this.messageTask(event, (message) => this.requestHandler.signPersonalMessage(message)),
    );
  }

  handleSignTypedData(event: SessionRequest): Promise<void> {
    return this.answer(event, async () =>
      this.messageTask(event, (message) => this.requestHandler.signTypedData(message)),
    );
  }

  handleSignTransaction(event: SessionRequest): Promise<void> {
    return this.answer(event, async () =>
      this.transactionTask(event, { signOnly: true }, (transaction) =>
        this.requestHandler._signTransaction(transaction),
      ),
    );
  }

  handleSendTransaction(event: SessionRequest): Promise<void> {
    return this.answer(event, async () => {
      const { chainId } = event.params;
      // Checked before the user is asked, because the wallet itself has to send this transaction
      // on that chain.
      if (!(await getProviderOfChain(chainIdOf(chainId)))) throw new Error(`Unsupported chain ${chainId}`);
      return this.transactionTask(event, { signOnly: false }, async (transaction) => {
        const { hash } = await this.requestHandler._sendTransaction(transaction);
        return hash;
      });
    });
  }

  /** Asks the user, and gives the app one answer, whatever happens. */
  private async answer(event: SessionRequest, prepare: () => Promise<Task>): Promise<void> {
    const { sign } = await this.utils.getClient();
    const { id, topic } = event;
    const [session] = sign.session.getAll({ topic });
    const peer = readPeer(session?.peer, event.verifyContext);
    // Without a session the topic stands in as the code. `checkGrant` then throws, so the user
    // isn't asked.
    const code = session ? codeOf(session) : topic;
    const $ended = new ReplaySubject(1); // it can happen before the modal is open
    const ending = endOf(event, sign).subscribe($ended);
    // Tells the `catch` whether the user has agreed. Before that, a failure is reported to the app
    // alone.
    let approved = false;
    let response: Answer;
    try {
      const task = await prepare();
      // The first of two checks: it spares the user a question about a request that would be
      // refused anyway.
      await this.checkGrant(event, task.signer);
      approved = await task.ask({ peer, code, $ended });
      // The library brings an unanswered request again after a restart. A transaction would then be sent twice.
      await sign.pendingRequest.delete(id, getSdkError('USER_DISCONNECTED'));
      // Reached only once the pending entry is deleted. If the deletion throws, nothing is signed
      // or sent and the app gets the error.
      response = approved
        ? this.utils.approveEIP155Request(event, await this.carryOut(event, task))
        : this.utils.rejectEIP155Request(event, getSdkError('USER_REJECTED'));
    } catch (error) {
      console.warn('[WCV2] A request was not carried out', error);
      if (approved) void this.modalService.tellFailure(peer, error);
      response = this.utils.rejectEIP155Request(event, { message: reasonOf(error) });
    } finally {
      ending.unsubscribe();
    }
    // Outside the `try`, so trouble with the delivery can't replace the answer with a second one.
    await this.respond(event, response);
  }

  private carryOut(event: SessionRequest, task: Task): Promise<string> {
    return this.prepareRequestHandler(event.params.chainId, async () => {
      await this.checkGrant(event, task.signer); // much can have happened since the question was asked
      return task.carryOut();
    });
  }

  /**
   * The library has checked the chain and the method. Throws if the session or the request has ended, or if the app
   * means another account than the one that it was granted and that is the wallet's now.
   */
  private async checkGrant({ topic, params }: SessionRequest, signer?: string): Promise<void> {
    const { sign } = await this.utils.getClient();
    const [session] = sign.session.getAll({ topic });
    if (!session) throw new Error('The session has ended');
    // In seconds, while `Date.now()` counts milliseconds: 1_000 is compared as 1_000_000. A
    // request without an expiry gets `Infinity` and doesn't run out.
    const { expiryTimestamp = Infinity } = params.request;
    if (expiryTimestamp * 1000 < Date.now()) throw new Error('The request has expired');

    const address = await this.zerlin.waitForAddress();
    const accounts = Object.values(session.namespaces).flatMap((namespace) => namespace.accounts);
    // Compares whole strings such as `eip155:1:0x…`, in the form that `withAccounts` wrote. A
    // grant for `eip155:1` thus doesn't cover `eip155:137`, and once the wallet has another
    // address, the old session's requests fail here.
    const isGranted = accounts.includes(`${params.chainId}:${address}`);
    // An app that names no signer passes with the granted account. One that is named may be
    // spelled in another letter case.
    if (!isGranted || (signer && !isSameAddress(signer, address))) throw new Error(addressMismatch);
  }

  private messageTask({ params }: SessionRequest, carryOut: (message: string) => Promise<string>): Task {
    const { message, signer } = readSignRequest(params.request);
    // The prefix also covers `eth_signTypedData_v3` and `eth_signTypedData_v4`.
    const isTypedData = params.request.method.startsWith('eth_signTypedData');
    if (isTypedData) readTypedData(JSON.parse(message), chainIdOf(params.chainId)); // throws before the user is asked
    return {
      signer,
      ask: (asker) => this.modalService.askToSign(asker, message, { isTypedData }),
      carryOut: () => carryOut(message),
    };
  }

  private transactionTask(
    { params }: SessionRequest,
    { signOnly }: { signOnly: boolean },
    carryOut: (transaction: DappTransaction) => Promise<string>,
  ): Task {
    const chainId = chainIdOf(params.chainId);
    const given = readTransaction(params.request.params?.[0], chainId);
    // Holds the app's own transaction until `complete` has run, then the completed one. `carryOut`
    // reads it when it is called, so what is signed is the latest version that was handed to the
    // modal.
    let shown = given;
    const complete = async () => (shown = await this.complete(given, chainId));
    return {
      signer: given.from,
      ask: (asker) => this.modalService.askForTransaction(asker, complete, { signOnly }),
      carryOut: () => carryOut(shown),
    };
  }

  /** The transaction as the user sees it, and as it is signed: with its gas and its price. */
  private async complete(given: DappTransaction, chainId: number): Promise<DappTransaction & { chainId: number }> {
    // `checkGrant` has compared a `from` that the app named with the wallet's address before the
    // question is asked.
    const from = given.from ?? ((await this.zerlin.waitForAddress()) as Address);
    // Gas and price don't depend on each other, so they are fetched together. Gas that the app has
    // named is kept without an estimate.
    const [gas, price] = await Promise.all([
      given.gas ?? estimateGas(chainId, { ...given, from }),
      this.priceOf(given, chainId),
    ]);
    // The order matters: `price` comes after `given` to override the app's price fields, and the
    // sender, chain and gas come last.
    return { ...given, ...price, from, chainId, gas };
  }

  /** Replaces the app's price if it has named none, or one that no block takes. */
  private async priceOf(given: DappTransaction, chainId: number): Promise<Partial<DappTransaction>> {
    // An empty object overrides nothing when it is spread, so the app's price stays.
    if (await hasUsablePrice(chainId, given)) return {};
    const { fastest } = await this.gasStation.fetchGasStation(chainId);
    // The two `undefined` fields must be written out. If they were left out, the app's values
    // would survive the spread and stand beside `gasPrice`, and a transaction can't carry both
    // kinds of price.
    return { gasPrice: gweiToWei(fastest), maxFeePerGas: undefined, maxPriorityFeePerGas: undefined };
  }

  /** The phone may be offline. For an app that has left, this only clears the request. */
  private async respond({ topic }: SessionRequest, response: Answer): Promise<void> {
    const { sign } = await this.utils.getClient();
    // Once the session is gone from the store, nobody waits for the answer.
    const isAwaited = () => sign.session.keys.includes(topic);
    const delivery = untilDelivered(() => sign.respond({ topic, response }), isAwaited, endOfSession(sign, topic));
    // Only a signature or a hash is worth telling the user about while it is unconfirmed. Refusals
    // and errors are delivered quietly.
    const hasAgreed = 'result' in response;
    await (hasAgreed ? this.modals.tellWhileUnconfirmed(delivery) : delivery).catch((error: unknown) =>
      console.warn('[WCV2] An app got no answer', error),
    );
  }
}

/** Emits when the app no longer waits for an answer. */
function endOf({ id, topic }: SessionRequest, sign: WalletConnectClients['sign']): Observable<unknown> {
  // Reports the expiry of any request, so the `id` has to be compared.
  const $requestEnd = fromEvent<{ id: number }>(sign.events, 'session_request_expire');
  return merge(endOfSession(sign, topic), $requestEnd.pipe(filter((ended) => ended.id === id)));
}

/**
 * Joins the chains of the terms with the address: `eip155:1` and `0xab` give the account
 * `eip155:1:0xab`. Methods and events are passed on as the terms have them.
 */
function withAccounts({ namespaces }: SessionTerms, address: string): SessionTypes.Namespaces {
  const granted = Object.entries(namespaces).map(([key, { chains, methods, events }]) => {
    return [key, { accounts: chains.map((chain) => `${chain}:${address}`), methods, events }] as const;
  });
  return Object.fromEntries(granted);
}
