import { createContainer } from './container.ts';

/** Acts for one proxy wallet. Two of them share nothing but the caches of replies and verdicts. */
export class MIVEX {
  readonly container = createContainer();
  readonly wallets = this.container.wallets;
  readonly room = this.container.room;
  readonly bouncer = this.container.bouncer;
  readonly environmentService = this.container.environment;
  readonly rooms = this.container.rooms;
  readonly payloadService = this.container.payload;
  readonly metamaskService = this.container.metamask;
  readonly fetchRoomService = this.container.fetchRoom;
  readonly rightService = this.container.rights;
  readonly checkAuthorizations = this.wallets.checkBlockchainWalletAuthorizations;

  get privateKey(): string {
    return this.wallets.privateKey;
  }

  static fromPrivateKey(privateKey: string): MIVEX {
    const mivex = new MIVEX();
    mivex.wallets.privateKey = privateKey;
    return mivex;
  }
}
