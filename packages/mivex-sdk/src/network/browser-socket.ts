/** Stands in for Node's `ws` in a browser, whose own sockets have no limits to set. */
export class WebSocket extends globalThis.WebSocket {
  constructor(url: string, _limits: { maxPayload: number; closeTimeout: number }) {
    super(url);
  }
}
