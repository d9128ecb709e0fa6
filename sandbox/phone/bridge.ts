export interface NativeCall {
  plugin: string;
  method: string;
  options: unknown;
}

/** A plugin's reply, as serialised over the bridge. */
export type NativeReply = { result: unknown } | { error: { message: string; code?: string; data?: unknown } };

interface BridgeSettings {
  platform: 'android' | 'ios';
  /** The methods of each plugin that this phone has. */
  plugins: Record<string, string[]>;
  /** Events (`plugin.event`) that are held until a listener is added. */
  heldEvents: string[];
  /** Those of `heldEvents` that each start fires, if the page has no `eventsOfStart`. */
  launchEvents?: string[];
}

interface PhoneWindow {
  androidBridge?: object;
  webkit?: object;
  Capacitor?: object;
  callNative(call: string): Promise<string>;
  /** The values of an event that the phone has held since the app's start. */
  eventsOfStart?(name: string): Promise<unknown[]>;
  firePluginEvent(plugin: string, event: string, value: unknown): void;
}

/**
 * Fakes Capacitor's native bridge. Runs in the page before the app's scripts.
 * It is serialised to the browser, so it can use only types from this file.
 */
export function installBridge({ platform, plugins, heldEvents, launchEvents = [] }: BridgeSettings): void {
  const page = window as unknown as PhoneWindow;
  const listeners = new Map<string, { plugin: string; event: string; callback: (value: unknown) => void }>();
  const held = new Map<string, unknown>();
  const heard = new Set<string>();
  let callbacks = 0;
  page.eventsOfStart ??= async (name) => (launchEvents.includes(name) ? [null] : []);

  async function callPlugin(plugin: string, method: string, options: unknown = {}): Promise<unknown> {
    const reply = JSON.parse(await page.callNative(JSON.stringify({ plugin, method, options }))) as NativeReply;
    if ('error' in reply) throw Object.assign(new Error(reply.error.message), reply.error);
    return reply.result;
  }

  page.firePluginEvent = (plugin, event, value) => {
    const matching = [...listeners.values()].filter((each) => each.plugin === plugin && each.event === event);
    for (const { callback } of matching) callback(value);
    const name = `${plugin}.${event}`;
    if (!matching.length && heldEvents.includes(name)) held.set(name, value);
  };

  if (platform === 'android') page.androidBridge = { postMessage: () => undefined };
  else {
    page.webkit = { messageHandlers: { bridge: { postMessage: () => undefined } } };
    // A page at capacitor://localhost can set cookies, but none is kept.
    Object.defineProperty(document, 'cookie', { get: () => '', set: () => undefined });
    Object.defineProperty(window, 'cookieStore', { value: undefined });
  }

  page.Capacitor = {
    PluginHeaders: Object.entries(plugins).map(([name, methods]) => ({
      name,
      methods: [
        ...methods.map((method) => ({ name: method, rtype: 'promise' })),
        { name: 'addListener', rtype: 'callback' },
        { name: 'removeListener', rtype: 'promise' },
      ],
    })),
    isNativePlatform: () => true,
    getPlatform: () => platform,
    nativePromise: async (plugin: string, method: string, options?: { callbackId?: string }) => {
      if (method === 'removeListener') return listeners.delete(options?.callbackId ?? '');
      return callPlugin(plugin, method, options);
    },
    nativeCallback: async (
      plugin: string,
      _addListener: string,
      { eventName }: { eventName: string },
      callback: (value: unknown) => void,
    ) => {
      const id = `${plugin}-${++callbacks}`;
      listeners.set(id, { plugin, event: eventName, callback });
      const name = `${plugin}.${eventName}`;
      const isFirst = !heard.has(name);
      heard.add(name);
      const values = isFirst ? await page.eventsOfStart!(name) : [];
      if (held.has(name)) values.push(held.get(name));
      held.delete(name);
      for (const value of values) queueMicrotask(() => callback(value));
      return id;
    },
  };
}
