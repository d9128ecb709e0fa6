import type { NativePlugins, Tell } from './plugins.ts';

type Session = Record<string, unknown>;

const noLink: Session = { '+clicked_branch_link': false };
const sessionOf = (link: string, carried?: string): Session =>
  carried ? { '+clicked_branch_link': true, deeplink: carried } : { ...noLink, '+non_branch_link': link };

/**
 * The links by which other apps open this one. The App plugin tells of each at once. The deep-link service begins a
 * session at the start and at each return to the app, which tells of the same link once the service's server has answered.
 */
export class OpenedLinks {
  /** Blocks the deep-link service, as ad blockers do. It then only reports errors. */
  isServiceBlocked = false;
  readonly plugins: NativePlugins = {
    BranchDeepLinks: {
      getLatestReferringParams: () => ({ referringParams: this.session }),
    },
  };
  private readonly isAndroid: boolean;
  private readonly tell: Tell;
  private launchLink?: string;
  private launchSession: Session = noLink;
  private session: Session = noLink;

  constructor(isAndroid: boolean, tell: Tell) {
    this.isAndroid = isAndroid;
    this.tell = tell;
  }

  /** The next load of the page is a start of the app by this link. */
  startBy(link: string): void {
    this.launchLink = link;
    this.launchSession = sessionOf(link);
  }

  /** What a plugin has kept of the start until the page listens. */
  eventsOfStart(event: string): unknown[] {
    if (event === 'App.appUrlOpen' && this.launchLink) {
      const url = this.launchLink;
      this.launchLink = undefined;
      return [{ url }];
    }
    if (event !== 'BranchDeepLinks.init' || this.isServiceBlocked) return [];
    this.session = this.launchSession;
    this.launchSession = noLink;
    return [null];
  }

  /** Opens a link, which brings the app to the front. One of the service's own carries another. */
  async open(link: string, carried?: string): Promise<void> {
    await this.tell('App', 'pause');
    if (!this.isAndroid) await this.tell('App', 'resume');
    await this.tell('App', 'appUrlOpen', { url: link });
    if (this.isAndroid) {
      await this.tell('BranchDeepLinks', 'initError');
      await this.tell('App', 'resume');
    }
    this.session = sessionOf(link, carried);
    await this.beginSession();
  }

  /** Brings the app back without a link, from the list of recent apps. */
  async comeBack(): Promise<void> {
    await this.tell('App', 'resume');
    // Android's activity still holds the last link. The service marks its own links as used, and those of the web.
    const held = this.isAndroid ? this.session['+non_branch_link'] : undefined;
    if (!held || /^https?:/.test(String(held))) this.session = noLink;
    await this.beginSession();
  }

  private async beginSession(): Promise<void> {
    await this.tell('BranchDeepLinks', this.isServiceBlocked ? 'initError' : 'init');
  }
}
