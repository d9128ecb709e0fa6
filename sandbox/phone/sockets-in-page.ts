interface SocketPage {
  WebSocket: typeof WebSocket;
  loseSockets(): void;
}

/**
 * Lets an iPhone take the sockets of a sleeping app away without telling it: they stay "open", but nothing gets through,
 * not even their end. Runs in the page before the app's scripts.
 */
export function installLosableSockets(): void {
  const page = window as unknown as SocketPage;
  const lost = new WeakSet<WebSocket>();
  let sockets: WebSocket[] = [];

  page.loseSockets = () => {
    for (const socket of sockets) lost.add(socket);
    sockets = [];
  };

  page.WebSocket = class extends WebSocket {
    constructor(...address: ConstructorParameters<typeof WebSocket>) {
      super(...address);
      sockets.push(this);
      for (const event of ['open', 'message', 'error', 'close']) {
        this.addEventListener(event, (happened) => {
          if (lost.has(this)) happened.stopImmediatePropagation();
        });
      }
    }

    override send(data: Parameters<WebSocket['send']>[0]): void {
      if (!lost.has(this)) super.send(data);
    }
  };
}
