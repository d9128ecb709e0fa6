import { runInQueue } from '@zerlin/zerlinjs/promise';
import { ReplaySubject, Subject, filter, skip, takeUntil, type Observable } from 'rxjs';
import * as v from 'valibot';
import type { AskingApp } from '../modals/app-modals.service';
import { BridgeSocket, socketAddress } from './bridge-socket';
import { decrypt, encrypt } from './message-cipher';
import {
  forgetSession,
  nullableMeta,
  readFarewell,
  storeFarewell,
  storeSession,
  type SessionRecord,
} from './session-record';
import { websiteOf } from './website-of';

const Encrypted = v.pipe(v.string(), v.parseJson(), v.object({ data: v.string(), hmac: v.string(), iv: v.string() }));

const Request = v.object({
  id: v.union([v.pipe(v.number(), v.finite()), v.string()]),
  method: v.string(),
  params: v.fallback(v.array(v.unknown()), []),
});
export type CallRequest = v.InferOutput<typeof Request>;

const SessionRequest = v.object({
  id: v.pipe(v.number(), v.safeInteger(), v.minValue(1)),
  params: v.looseTuple([
    v.object({
      peerId: v.pipe(v.string(), v.nonEmpty(), v.maxLength(1000)),
      peerMeta: nullableMeta,
      chainId: v.fallback(v.nullable(v.number()), null),
    }),
  ]),
});

const SessionEnd = v.looseTuple([v.object({ approved: v.literal(false) })]);

export interface SessionStatus {
  chainId: number;
  accounts: string[];
}

/**
 * The wallet's end of one WalletConnect 1 session, which is stored while it is approved, with the answers that the app
 * has not got. Once it has ended, the connector emits and sends nothing more.
 */
export class Connector {
  private readonly sessionRequests = new Subject<{ chainId: number | null }>();
  private readonly callRequests = new Subject<CallRequest>();
  private readonly end = new ReplaySubject<void>(1);

  /** Emits once at most. */
  readonly $sessionRequest = this.sessionRequests.pipe(takeUntil(this.end));
  readonly $callRequest = this.callRequests.pipe(takeUntil(this.end));
  /** Emits once either side has ended or refused the session, also to a late subscriber. */
  readonly $disconnect = this.end.asObservable();

  private record: SessionRecord;
  private readonly socket: BridgeSocket;
  private hasEnded = false;
  /** The HMACs of all messages so far: a bridge can deliver a message twice. Ids don't tell, as apps use them again. */
  private readonly received = new Set<string>();

  /** Throws for a bridge that the wallet can't or must not use. */
  constructor(record: SessionRecord) {
    const address = socketAddress(record.bridge);
    if (!address) throw new Error('The bridge has no encrypted address');
    this.record = record;
    const receive: ConstructorParameters<typeof BridgeSocket>[2] = ({ topic, payload }) => {
      // In order: decrypting takes longer for a longer message.
      runInQueue(this.received, () => this.receive(topic, payload)).catch(() =>
        console.warn('[WalletConnect] An unreadable message was dropped'),
      );
    };
    this.socket = new BridgeSocket(address, [record.clientId, record.handshakeTopic], receive, record.unsent);
    this.socket.$flood.pipe(takeUntil(this.end)).subscribe(() => this.markEnded());
    this.socket.$unconfirmed.pipe(skip(1)).subscribe((unsent) => {
      this.record = { ...this.record, unsent: [...unsent] };
      if (this.connected) storeSession(this.record);
      else if (this.hasEnded) storeFarewell(this.record);
    });
  }

  get session(): Readonly<SessionRecord> {
    return this.record;
  }

  get connected(): boolean {
    return this.record.connected && !this.hasEnded;
  }

  get asker(): AskingApp {
    const { handshakeTopic: code, peerMeta } = this.record;
    return { code, website: websiteOf(peerMeta), $ended: this.$disconnect, disconnect: () => this.killSession() };
  }

  get $bridgeReached(): Observable<void> {
    return this.socket.$reached;
  }

  /** Emits while the bridge has received every answer. Until then the app may know nothing of it. */
  get $delivered(): Observable<unknown> {
    return this.socket.$unconfirmed.pipe(filter(({ length }) => !length));
  }

  /** Call it when the phone has woken up or changed its network. */
  reconnect(): void {
    this.socket.reopen();
  }

  async approveSession(status: SessionStatus): Promise<void> {
    if (this.hasEnded) return;
    const { handshakeId: id, clientId: peerId, clientMeta: peerMeta } = this.record;
    log('connect');
    this.record = { ...this.record, ...status, connected: true };
    await this.send({ id, result: { approved: true, ...completeStatus(status), peerId, peerMeta } });
  }

  async rejectSession(message: string): Promise<void> {
    await this.finish({ id: this.record.handshakeId, error: { code: -32000, message } });
  }

  async updateSession(changes: Partial<SessionStatus>): Promise<void> {
    if (!this.connected) return;
    log('session_update');
    this.record = { ...this.record, ...changes };
    await this.send(sessionUpdate({ approved: true, ...completeStatus(this.record) }));
  }

  async killSession(): Promise<void> {
    await this.finish(sessionUpdate({ approved: false, chainId: null, networkId: null, accounts: null }));
  }

  async approveRequest(id: CallRequest['id'], result: string): Promise<void> {
    await this.send({ id, result });
  }

  async rejectRequest(id: CallRequest['id'], message: string): Promise<void> {
    await this.send({ id, error: { code: -32000, message } });
  }

  private async send(message: object): Promise<void> {
    if (!this.hasEnded) await this.publish(message);
  }

  private async finish(lastMessage: object): Promise<void> {
    if (this.hasEnded) return;
    this.markEnded();
    await this.publish(lastMessage).finally(() => this.socket.close());
  }

  private markEnded(): void {
    this.hasEnded = true;
    forgetSession();
    this.end.next();
  }

  /** Sends messages in order, though longer ones take longer to encrypt. Does nothing before the session request. */
  private async publish(message: object): Promise<void> {
    const { peerId, key } = this.record;
    if (!peerId) return;
    await runInQueue(this, async () => {
      this.socket.publish(peerId, JSON.stringify(await encrypt({ jsonrpc: '2.0', ...message }, key)));
    });
  }

  /**
   * Whoever has seen the code has the key, too. So only the first session request counts, and everything after it must
   * come by the topic that was given to that peer.
   */
  private async receive(topic: string, payload: string): Promise<void> {
    const encrypted = v.parse(Encrypted, payload);
    const message = await decrypt(encrypted, this.record.key);
    const hmac = encrypted.hmac.toLowerCase();
    if (this.hasEnded || this.received.has(hmac)) return;
    this.received.add(hmac);

    const request = v.parse(Request, message);
    if (request.method === 'wc_sessionRequest') {
      if (topic === this.record.handshakeTopic && !this.record.peerId) this.onSessionRequest(message);
    } else if (topic === this.record.clientId && this.record.connected) {
      this.onRequest(request);
    }
  }

  private onSessionRequest(message: unknown): void {
    const { id, params } = v.parse(SessionRequest, message);
    const [{ peerId, peerMeta, chainId }] = params;
    this.record = { ...this.record, peerId, peerMeta, handshakeId: id };
    log('session_request');
    this.sessionRequests.next({ chainId });
  }

  private onRequest(request: CallRequest): void {
    if (!request.method.startsWith('wc_')) {
      log('call_request');
      this.callRequests.next(request);
    } else if (request.method === 'wc_sessionUpdate' && v.is(SessionEnd, request.params)) {
      // Any other update is ignored: chain and account are the wallet's to announce.
      this.markEnded();
      this.socket.close();
    }
  }
}

/** Tells an app that its session has ended, if the wallet was closed before it could do so. */
export function resumeFarewell(): void {
  const farewell = readFarewell();
  const address = farewell && socketAddress(farewell.bridge);
  if (!address) return;
  const socket = new BridgeSocket(address, [], () => undefined, farewell.unsent);
  socket.$unconfirmed.pipe(skip(1)).subscribe((unsent) => storeFarewell({ ...farewell, unsent: [...unsent] }));
  socket.close();
}

const completeStatus = ({ chainId, accounts }: SessionStatus): object => ({
  chainId,
  accounts,
  networkId: 0,
  rpcUrl: '',
});

const sessionUpdate = (status: object): object => ({
  id: Date.now() * 1000 + Math.floor(Math.random() * 1000),
  method: 'wc_sessionUpdate',
  params: [status],
});

/** Logs events without their contents, as error reports carry the console's last lines. */
const log = (event: string): void => console.debug('[WalletConnect]', event);
