import { isRpcReply } from '@zerlin/zerlinjs/kit';
import { required, requiredDefined } from '../helpers/required.ts';
import type { HttpService } from '../network/http-service.ts';
import type { PayloadService } from './payload-service.ts';

interface RpcReply {
  result?: unknown;
  error?: unknown;
}

/** Sends signed JSON-RPC calls to the servers of the rooms. */
export class RPCJSONService {
  readonly #payload: PayloadService;
  readonly #http: HttpService;

  constructor(payload: PayloadService, http: HttpService) {
    this.#payload = payload;
    this.#http = http;
  }

  /** Resolves with the `result`. Rejects with the reply's `error` as it is, which need not be an `Error`. */
  async signedRPCCall(endpoint: string, rpcMethodName: string, params: object): Promise<unknown> {
    requiredDefined(endpoint, 'endpoint should be defined');
    requiredDefined(rpcMethodName, 'method should be defined');
    requiredDefined(params, 'params should be defined');

    const signed = await this.#payload.hydratePayloadParameters(params);
    const reply = (await this.#http.fetch(endpoint, this.prepareRPCRequest(signed, rpcMethodName))) as RpcReply;
    // Otherwise an error page with status 200, or a server's greeting, would count as "sent".
    if (!isRpcReply(reply)) throw new Error(`${endpoint} gave no JSON-RPC reply`);
    required(!reply.error, reply.error);
    return typeof reply.result === 'string' ? parseIfJson(reply.result) : reply.result;
  }

  prepareRPCRequest(params: object, rpcMethodName: string) {
    return {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: { jsonrpc: '2.0', params, method: rpcMethodName, id: String(Date.now()) },
    };
  }
}

function parseIfJson(text: string): unknown {
  if (!text) return text;
  try {
    return JSON.parse(text);
  } catch {
    console.error('result is not a json');
    return text;
  }
}
