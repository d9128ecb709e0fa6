import { Capacitor, registerPlugin } from '@capacitor/core';

interface HttpPlugin {
  request(options: { url: string; connectTimeout: number; readTimeout: number }): Promise<{
    headers: Record<string, string>;
  }>;
}

/** Capacitor has it built in. */
const http = registerPlugin<HttpPlugin>('CapacitorHttp');
const timeout = 10_000;

/** Reads a server's `Date` header, also where the server hides it from web pages. Undefined in a browser. */
export const readServerDate = Capacitor.isNativePlatform()
  ? async (url: string): Promise<string | undefined> => {
      const { href } = new URL(url, location.href);
      const { headers } = await http.request({ url: href, connectTimeout: timeout, readTimeout: timeout });
      return Object.entries(headers).find(([name]) => name.toLowerCase() === 'date')?.[1];
    }
  : undefined;
