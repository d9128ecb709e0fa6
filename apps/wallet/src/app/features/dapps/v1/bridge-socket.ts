import { BehaviorSubject, ReplaySubject, filter, race, take, timer } from 'rxjs';
import * as v from 'valibot';
import { parseUrl } from '../../../core/helpers/parse-url';

/** In ms, between two attempts to reach the bridge, and for its receipt of a message. */
const longestPause = 30_000;
/** How long a replaced socket stays open, in ms: the bridge may have sent it a message before it learned of the new one. */
const overlap = 5000;
/** How long the last messages of an ended session are tried, in ms. */
const farewellTime = 5 * 60_000;

/** Whoever sends more, in characters a minute, freezes the wallet. A transaction's data have less than a million. */
const mostReceived = 10_000_000;
/** What a message costs beside its characters: about 300 short ones a minute are too many. */
const costOfMessage = 30_000;

const Delivery = v.pipe(v.string(), v.parseJson(), v.object({ topic: v.string(), payload: v.string() }));
type Delivery = v.InferOutput<typeof Delivery>;

/**
 * The way to the bridge, which passes messages on between subscribers of a topic and keeps them until there is one.
 * It connects again for as long as it is not closed. A message may be delivered twice, in both directions.
 */
export class BridgeSocket {
  private readonly reached = new ReplaySubject<void>(1);
  /** Emits when the bridge answers, also to a late subscriber. */
  readonly $reached = this.reached.asObservable();

  private readonly flood = new ReplaySubject<void>(1);
  /** Emits when too much has come. The socket is closed then, and says nothing more. */
  readonly $flood = this.flood.asObservable();
  private received = { since: performance.now(), amount: 0 };

  private readonly unconfirmed: BehaviorSubject<readonly string[]>;
  /** The messages that the bridge may not have received. They are sent again with each connection. */
  readonly $unconfirmed;

  /** For each receipt that the bridge is to return, what it has received by then. */
  private readonly receipts = new Map<string, readonly string[]>();
  /** The newest socket: only its end leads to another one. */
  private socket?: WebSocket;
  private reconnection?: ReturnType<typeof setTimeout>;
  private failures = 0;
  private state: 'open' | 'closing' | 'closed' = 'open';
  private readonly address: string;
  private readonly topics: readonly string[];
  private readonly onMessage: (message: Delivery) => void;

  /** `unsent` is what `$unconfirmed` gave last in an earlier run. */
  constructor(
    address: string,
    topics: readonly string[],
    onMessage: (message: Delivery) => void,
    unsent: readonly string[] = [],
  ) {
    this.address = address;
    this.topics = topics;
    this.onMessage = onMessage;
    this.unconfirmed = new BehaviorSubject(unsent);
    this.$unconfirmed = this.unconfirmed.asObservable();
    this.open();
  }

  publish(topic: string, payload: string): void {
    const message = serialize('pub', topic, payload);
    this.unconfirmed.next([...this.unconfirmed.value, message]);
    // A socket that has lost its network seems open for a while, and may lose what it is given.
    if (navigator.onLine && this.socket?.readyState === WebSocket.OPEN) this.send(this.socket, [message]);
  }

  /** Call it when the phone wakes up or changes its network: a socket can be dead for minutes before it notices. */
  reopen(): void {
    if (this.state === 'open') this.open();
  }

  /** Receives nothing more. What the bridge has not confirmed is still tried for some minutes. */
  close(): void {
    this.state = 'closing';
    const $confirmed = this.$unconfirmed.pipe(filter(({ length }) => !length));
    race($confirmed, timer(farewellTime))
      .pipe(take(1))
      .subscribe(() => {
        this.state = 'closed';
        clearTimeout(this.reconnection);
        this.socket?.close();
      });
  }

  private open(): void {
    clearTimeout(this.reconnection);
    const former = this.socket;
    const socket = (this.socket = new WebSocket(this.address));
    this.openIn(longestPause); // a browser can wait for minutes for a bridge that does not answer
    socket.onopen = () => {
      if (socket === this.socket) clearTimeout(this.reconnection);
      this.failures = 0;
      if (this.state === 'open') for (const topic of this.topics) socket.send(serialize('sub', topic));
      this.send(socket, this.unconfirmed.value);
    };
    socket.onmessage = ({ data }) => {
      if (this.isFlooded(String(data).length)) return;
      const message = v.safeParse(Delivery, data);
      if (!message.success) return;
      const { topic } = message.output;
      const isReceipt = this.receipts.has(topic);
      if (isReceipt) this.confirm(topic);
      if (isReceipt || this.state !== 'open') return;
      socket.send(serialize('ack', topic));
      this.onMessage(message.output);
    };
    socket.onclose = () => {
      if (socket === this.socket) this.openIn(Math.min(1000 * 2 ** this.failures++, longestPause));
    };
    if (former) setTimeout(() => former.close(), overlap);
  }

  private isFlooded(length: number): boolean {
    const now = performance.now();
    if (now - this.received.since > 60_000) this.received = { since: now, amount: 0 };
    this.received.amount += length + costOfMessage;
    if (this.received.amount <= mostReceived) return false;
    this.flood.next();
    this.unconfirmed.next([]); // the bridge itself may be the sender
    if (this.state === 'open') this.close();
    return true;
  }

  private openIn(pause: number): void {
    clearTimeout(this.reconnection);
    if (this.state !== 'closed') this.reconnection = setTimeout(() => this.open(), pause);
  }

  /**
   * A socket does not tell what has arrived. But the bridge takes messages in order, and keeps one without a reader: once
   * it returns the receipt, it has received all that was sent before.
   */
  private send(socket: WebSocket, messages: readonly string[]): void {
    const receipt = crypto.randomUUID();
    this.receipts.set(receipt, messages);
    for (const message of [...messages, serialize('pub', receipt, receipt), serialize('sub', receipt)]) {
      socket.send(message);
    }
    if (messages.length) this.openIn(longestPause);
  }

  private confirm(receipt: string): void {
    const received = this.receipts.get(receipt) ?? [];
    this.receipts.delete(receipt);
    this.reached.next();
    if (!received.length) return;
    const unconfirmed = this.unconfirmed.value.filter((message) => !received.includes(message));
    if (!unconfirmed.length && this.socket?.readyState === WebSocket.OPEN) clearTimeout(this.reconnection);
    this.unconfirmed.next(unconfirmed);
  }
}

const serialize = (type: 'ack' | 'pub' | 'sub', topic: string, payload = ''): string =>
  JSON.stringify({ topic, type, payload, silent: true });

/** Undefined for a bridge without encryption, unless it has the page's own host, as in the sandbox. */
export function socketAddress(bridge: string): string | undefined {
  const url = parseUrl(bridge.replace(/^http/i, 'ws'));
  if (url?.protocol !== 'wss:' && !(url?.protocol === 'ws:' && url.host === location.host)) return undefined;
  for (const [name, value] of Object.entries({ protocol: 'wc', version: '1', env: 'browser' })) {
    url.searchParams.set(name, value);
  }
  return url.href;
}
