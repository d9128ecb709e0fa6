import { ReplaySubject } from 'rxjs';
import * as v from 'valibot';
import { parseUrl } from '../../../core/helpers/parse-url';

const longestPause = 30_000;
/** How long a replaced socket stays open, in ms: the bridge may have sent it a message before it learned of the new one. */
const overlap = 5000;

const Delivery = v.pipe(v.string(), v.parseJson(), v.object({ topic: v.string(), payload: v.string() }));
type Delivery = v.InferOutput<typeof Delivery>;

/**
 * The way to the bridge, which passes messages on between subscribers of a topic and keeps them until there is one.
 * It connects again for as long as it is not closed. A message may therefore be delivered twice.
 */
export class BridgeSocket {
  private readonly reached = new ReplaySubject<void>(1);
  /** Emits with each connection, also to a late subscriber. */
  readonly $reached = this.reached.asObservable();

  /** The newest socket: only its end leads to another one. */
  private socket?: WebSocket;
  private reconnection?: ReturnType<typeof setTimeout>;
  private failures = 0;
  private unsent: string[] = [];
  private isClosed = false;
  private readonly address: string;
  private readonly topics: readonly string[];
  private readonly onMessage: (message: Delivery) => void;

  constructor(address: string, topics: readonly string[], onMessage: (message: Delivery) => void) {
    this.address = address;
    this.topics = topics;
    this.onMessage = onMessage;
    this.open();
  }

  publish(topic: string, payload: string): void {
    const message = serialize('pub', topic, payload);
    // A socket that has lost its network seems open for a while, and loses what it is given.
    if (navigator.onLine && this.socket?.readyState === WebSocket.OPEN) this.socket.send(message);
    else this.unsent.push(message);
  }

  /** Call it when the phone wakes up or changes its network: a socket can be dead for minutes before it notices. */
  reopen(): void {
    if (!this.isClosed) this.open();
  }

  /** Messages that wait for a connection get a last chance. */
  close(): void {
    this.isClosed = true;
    clearTimeout(this.reconnection);
    if (!this.unsent.length) this.socket?.close();
    else if (this.socket?.readyState !== WebSocket.CONNECTING) this.open();
  }

  private open(): void {
    clearTimeout(this.reconnection);
    const former = this.socket;
    const socket = (this.socket = new WebSocket(this.address));
    socket.onopen = () => {
      this.failures = 0;
      const subscriptions = this.isClosed ? [] : this.topics.map((topic) => serialize('sub', topic));
      for (const message of [...subscriptions, ...this.unsent]) socket.send(message);
      this.unsent = [];
      if (this.isClosed) socket.close();
      this.reached.next();
    };
    socket.onmessage = ({ data }) => {
      const message = v.safeParse(Delivery, data);
      if (!message.success || this.isClosed) return;
      socket.send(serialize('ack', message.output.topic));
      this.onMessage(message.output);
    };
    socket.onclose = () => {
      if (this.isClosed || socket !== this.socket) return;
      this.reconnection = setTimeout(() => this.open(), Math.min(1000 * 2 ** this.failures++, longestPause));
    };
    if (former) setTimeout(() => former.close(), overlap);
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
