import { createHash } from 'node:crypto';
import type { Server as HttpServer } from 'node:http';
import { decodeJWT, verifyJWT } from '@walletconnect/relay-auth';
import type { RpcCall } from '../server.ts';
import { SocketService, type Connection } from './socket-service.ts';

interface Publication {
  topic: string;
  message: string;
  /** Seconds for which the message waits for its reader. */
  ttl: number;
  tag?: number;
  attestation?: string;
}

interface Letter extends Publication {
  id: number;
  /** The ids of the sender and of the clients that have read it. */
  knownTo: Set<string>;
  publishedAt: number;
}

interface Client {
  id: string;
  connection: Connection;
  topics: Set<string>;
}

/** The parameters of all methods together. */
interface Parameters extends Publication {
  topics: string[];
  subscriptions: { topic: string }[];
  messages: Publication[];
  pairingTopic: string;
  sessionTopic: string;
  sessionProposal: string;
  sessionProposalResponse: string;
  sessionSettlementRequest: string;
}

const fiveMinutes = 300;
const day = 24 * 60 * 60;

/**
 * The relay of WalletConnect 2. Passes sealed messages on by their topic, and keeps them for a reader who comes later.
 *
 *     relay.fail('irn_publish', { late: 2000 });
 *     relay.goDown();
 *     JSON.stringify(relay.asked())   // all that the relay has learned
 */
export class Relay extends SocketService {
  readonly #clients = new Map<Connection, Client>();
  #letters: Letter[] = [];
  #lastId = 0;
  /**
   * By how many seconds a client's clock may be ahead. The real relay bears two minutes. But the sandbox's phones put their
   * clock forward to sleep.
   */
  leeway = day;

  constructor(http: HttpServer, path: string) {
    super(http, path);
    this.rpc('/', ({ connection, body: { method, params } }) =>
      this.#carryOut(this.#clientOf(connection!), method, params as Parameters),
    );
    this.on('POST', '/acknowledgement', ({ connection, body }) => {
      const letter = this.#letters.find(({ id }) => id === (body as RpcCall).id);
      letter?.knownTo.add(this.#clientOf(connection!).id);
    });
  }

  override calm(): void {
    super.calm();
    this.leeway = day;
  }

  /** A client proves by a token for this address that it owns the key that is its id. */
  protected override async refusal(address: URL): Promise<string | undefined> {
    const token = address.searchParams.get('auth') ?? '';
    if (!(await verifyJWT(token).catch(() => false))) return 'The token is not signed by its issuer';
    const { aud, iat, exp } = decodeJWT(token).payload;
    if (aud !== address.origin + address.pathname) return 'The token is for another relay';
    const now = Date.now() / 1000;
    if (iat > now + this.leeway || exp < now) return 'The token is not valid now';
    return /^[0-9a-f]{32}$/.test(address.searchParams.get('projectId') ?? '') ? undefined : 'There is no such project';
  }

  protected override left(connection: Connection): void {
    this.#clients.delete(connection);
  }

  protected override read(message: object) {
    return { path: 'method' in message ? '/' : '/acknowledgement', expectsReply: 'method' in message };
  }

  #carryOut(client: Client, method: string, params: Parameters): unknown {
    const { pairingTopic, sessionTopic, ttl = fiveMinutes, attestation } = params;
    switch (method) {
      case 'irn_subscribe':
        return this.#subscribe(client, params.topic);
      case 'irn_batchSubscribe':
        return params.topics.map((topic) => this.#subscribe(client, topic));
      case 'irn_unsubscribe':
        return client.topics.delete(params.topic);
      case 'irn_batchUnsubscribe':
        return params.subscriptions.map(({ topic }) => client.topics.delete(topic));
      case 'irn_fetchMessages':
        return { messages: this.#lettersFor(client, [params.topic]).map(contentOf), hasMore: false };
      case 'irn_batchFetchMessages':
        return { messages: this.#lettersFor(client, params.topics).map(contentOf), hasMore: false };
      case 'irn_publish':
        return this.#publish(client, params);
      case 'irn_batchPublish':
        return params.messages.every((each) => this.#publish(client, each));

      // These also subscribe the sender to the topic on which the other side will answer.
      case 'wc_proposeSession':
        this.#subscribe(client, pairingTopic);
        return this.#publish(client, {
          topic: pairingTopic,
          message: params.sessionProposal,
          ttl,
          tag: 1100,
          attestation,
        });
      case 'wc_approveSession':
        this.#subscribe(client, sessionTopic);
        this.#publish(client, { topic: pairingTopic, message: params.sessionProposalResponse, ttl, tag: 1101 });
        return this.#publish(client, { topic: sessionTopic, message: params.sessionSettlementRequest, ttl, tag: 1102 });

      default:
        throw Object.assign(new Error('Method not found'), { code: -32601 });
    }
  }

  #clientOf(connection: Connection): Client {
    const token = connection.query.get('auth')!;
    const client = this.#clients.get(connection) ?? {
      id: decodeJWT(token).payload.iss,
      connection,
      topics: new Set<string>(),
    };
    this.#clients.set(connection, client);
    return client;
  }

  #subscribe(client: Client, topic: string): string {
    client.topics.add(topic);
    // Deliver the waiting messages only after the reply to the subscription.
    setImmediate(() => this.#lettersFor(client, [topic]).forEach((letter) => deliver(letter, client)));
    return subscriptionId(client, topic);
  }

  #publish(sender: Client, { topic, message, ttl, tag, attestation }: Publication): true {
    const letter = {
      topic,
      message,
      ttl,
      tag,
      attestation,
      id: ++this.#lastId,
      knownTo: new Set([sender.id]),
      publishedAt: Date.now(),
    };
    this.#letters = [...this.#letters.filter(isFresh), letter];
    for (const client of this.#clients.values()) {
      if (client.topics.has(topic) && client.id !== sender.id) deliver(letter, client);
    }
    return true;
  }

  /** What waits for a client. */
  #lettersFor({ id }: Client, topics: string[]): Letter[] {
    return this.#letters.filter(
      (letter) => topics.includes(letter.topic) && !letter.knownTo.has(id) && isFresh(letter),
    );
  }
}

const isFresh = ({ publishedAt, ttl }: Letter): boolean => Date.now() < publishedAt + ttl * 1000;

const contentOf = ({ topic, message, publishedAt, tag, attestation }: Letter) => ({
  ...{ topic, message, publishedAt, tag, attestation },
});

/** The client acknowledges it by a reply with the same id. */
function deliver(letter: Letter, client: Client): void {
  const params = { id: subscriptionId(client, letter.topic), data: contentOf(letter) };
  client.connection.send({ jsonrpc: '2.0', id: letter.id, method: 'irn_subscription', params });
}

const subscriptionId = ({ id }: Client, topic: string): string =>
  createHash('sha256')
    .update(topic + id)
    .digest('hex');
