import { setTimeout } from 'node:timers/promises';
import { devices, type Browser, type BrowserContext, type Page } from 'playwright-core';
import { installBridge, type NativeCall, type NativeReply } from './bridge.ts';
import { PhoneCamera } from './camera.ts';
import { FileViewer } from './file-viewer.ts';
import { OpenedLinks } from './links.ts';
import { NfcReader, uriMessage } from './nfc.ts';
import { missingPlugins, workingPlugins, type NativePlugins } from './plugins.ts';
import { PermissionQuestions } from './questions.ts';
import { limitToTaps } from './safari-in-page.ts';
import { installLosableSockets } from './sockets-in-page.ts';
import { PhoneMemory } from './storage.ts';
import { SystemBars } from './system-bars.ts';

export { workingPlugins, type NativeCall, type NativePlugins };
/** `browser` is Android's without the app, and `safari` an iPhone's with it. */
export type Device = 'android' | 'iphone' | 'browser' | 'safari' | 'desktop';

const userAgents = {
  android: devices['Pixel 7']!.userAgent,
  iphone: devices['iPhone 15']!.userAgent,
  browser: devices['Pixel 7']!.userAgent,
  safari: devices['iPhone 15']!.userAgent,
  desktop: devices['Desktop Chrome']!.userAgent,
};

/**
 * A simulated device: a browser page, of a phone's size unless it is a desktop, and for Android and iPhone also fake
 * native plugins.
 * `calls` logs the app's plugin calls. A test can replace a plugin method at any time:
 * `phone.plugins.App.getInfo = () => { throw new Error('no') }`.
 */
export class Phone {
  readonly calls: NativeCall[] = [];
  /** The page's uncaught errors and `console.error` messages. */
  readonly errors: string[] = [];
  /** The links of the deep-link service that Safari has opened in the app. */
  readonly openedInApp: string[] = [];
  readonly links: OpenedLinks;
  readonly memory = new PhoneMemory();
  readonly nfc: NfcReader;
  readonly camera: PhoneCamera;
  readonly fileViewer: FileViewer;
  readonly page: Page;
  readonly plugins: NativePlugins;
  readonly questions = new PermissionQuestions();
  readonly bars: SystemBars;
  private readonly device: Device;

  private constructor(page: Page, device: Device, changes: NativePlugins) {
    this.bars = new SystemBars(device === 'iphone');
    this.fileViewer = new FileViewer(device === 'iphone', this.memory);
    this.links = new OpenedLinks(device === 'android', (...event) => this.send(...event));
    this.nfc = new NfcReader(device === 'iphone', (...event) => this.send(...event));
    const own = [this.bars, this.fileViewer, this.links, this.nfc, this.questions].map(({ plugins }) => plugins);
    const plugins: NativePlugins = Object.assign(workingPlugins(this.memory), ...own);
    const missing = missingPlugins[device === 'iphone' ? 'iphone' : 'android'];
    for (const name of missing) Reflect.deleteProperty(plugins, name);
    for (const [name, methods] of Object.entries(changes)) plugins[name] = { ...plugins[name], ...methods };
    this.camera = new PhoneCamera(page);
    this.device = device;
    this.page = page;
    this.plugins = plugins;
    page.setDefaultTimeout(20_000);
    page.on('pageerror', (error) => this.errors.push(String(error)));
    page.on('console', (message) => {
      if (message.type() === 'error') this.errors.push(message.text());
    });
  }

  /** Opens a new device. `changes` overrides single methods of the default plugins. */
  static async unpack(browser: Browser, device: Device, changes: NativePlugins = {}): Promise<Phone> {
    const phoneScreen = { viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true };
    const screen = device === 'desktop' ? { viewport: { width: 1440, height: 900 } } : phoneScreen;
    const context = await browser.newContext({ ...screen, userAgent: userAgents[device] });
    const phone = new Phone(await context.newPage(), device, changes);
    if (device === 'iphone') {
      await context.addInitScript(installLosableSockets);
      await phone.connectBridge(context, 'ios');
    }
    if (device === 'android') await phone.connectBridge(context, 'android');
    if (device === 'safari') {
      await context.exposeFunction('openInApp', (link: string) => void phone.openedInApp.push(link));
      await context.addInitScript(limitToTaps, '/sandbox/share/app?');
    }
    return phone;
  }

  /** Fires a plugin event in the page. */
  async send(plugin: string, event: string, value: unknown = null): Promise<void> {
    await this.page.evaluate(
      ([plugin, event, value]) =>
        (window as unknown as { firePluginEvent(...event: unknown[]): void }).firePluginEvent(plugin, event, value),
      [plugin, event, value] as const,
    );
  }

  /**
   * Holds a tag to the phone until the reader is on: Android's from the app's start, an iPhone's after a tap on "NFC"
   * on the scan page. The tag holds a link, or the given NDEF records.
   */
  async tapTag(content: string | object[] | null): Promise<void> {
    for (const start = Date.now(); !this.nfc.isScanning; await setTimeout(50)) {
      if (Date.now() - start > 20_000) throw new Error('The app has not started the NFC reader');
    }
    await this.nfc.read(typeof content === 'string' ? uriMessage(content) : content);
  }

  /**
   * Simulates a sync of iCloud. `content` replaces what the phone has stored, as a first download does, or a sign-in to
   * another account.
   */
  async syncICloud(content: Record<string, unknown>, isOtherAccount = false): Promise<void> {
    const { iCloud } = this.memory;
    iCloud.clear();
    for (const [member, value] of Object.entries(content)) iCloud.set(member, value);
    await this.send('CloudStore', 'changed', { isOtherAccount });
  }

  /** Navigates inside the app without a reload, so that its in-memory state stays. */
  async follow(path: string): Promise<void> {
    await this.page.evaluate((path) => {
      history.pushState(null, '', path);
      dispatchEvent(new PopStateEvent('popstate'));
    }, path);
  }

  /** Makes an iPhone's app active: its launch is over, or the user has answered a question. */
  async activate(): Promise<void> {
    this.questions.isAppActive = true;
    await this.send('App', 'appStateChange', { isActive: true });
  }

  /** Sleeps with the app open. The clock goes on, but none of the page's timers does. An iPhone loses its sockets. */
  async sleep(minutes: number): Promise<void> {
    await this.send('App', 'pause');
    if (this.device === 'iphone') await this.page.evaluate('loseSockets()');
    const now = await this.page.evaluate(() => Date.now());
    await this.page.clock.setSystemTime(now + minutes * 60_000);
    await this.links.comeBack();
  }

  /** Closes the device. Handlers of intercepted requests that are still under way may fail by that. */
  async putAway(): Promise<void> {
    const context = this.page.context();
    for (const owner of [context, ...context.pages()]) await owner.unrouteAll({ behavior: 'ignoreErrors' });
    await context.close();
  }

  private async connectBridge(context: BrowserContext, platform: 'android' | 'ios'): Promise<void> {
    await context.exposeFunction('callNative', async (text: string) =>
      JSON.stringify(await this.runPluginCall(JSON.parse(text) as NativeCall)),
    );
    await context.exposeFunction('eventsOfStart', (event: string) => this.links.eventsOfStart(event));
    const methods = Object.entries(this.plugins).map(([name, methods]) => [name, Object.keys(methods)]);
    await context.addInitScript(installBridge, {
      platform,
      plugins: Object.fromEntries(methods),
      heldEvents: ['App.appUrlOpen', 'BranchDeepLinks.init', 'CloudStore.changed'],
    });
    await this.camera.connect(platform);
  }

  private async runPluginCall(call: NativeCall): Promise<NativeReply> {
    this.calls.push(call);
    try {
      return { result: (await this.plugins[call.plugin]![call.method]!(call.options)) ?? null };
    } catch (error) {
      const { message, code, data } = error as Error & { code?: string; data?: unknown };
      return { error: { message, code, data } };
    }
  }
}
