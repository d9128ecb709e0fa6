/** The wallet's connection to its network's node. */
export class ChainClient {
  /** The node's address. */
  readonly url: string;

  constructor(url: string) {
    this.url = url;
  }
}
