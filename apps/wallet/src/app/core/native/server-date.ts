import { Capacitor, CapacitorHttp } from '@capacitor/core';

const timeout = 10_000;

/** Reads a server's `Date` header, also where the server hides it from web pages. Undefined in a browser. */
export const readServerDate = Capacitor.isNativePlatform()
  ? async (url: string): Promise<string | undefined> => {
      const address = new URL(url, location.href);
      address.searchParams.set('asked', String(Date.now())); // an iPhone may keep the answer to an address, with its date
      const { headers } = await CapacitorHttp.get({
        url: address.href,
        connectTimeout: timeout,
        readTimeout: timeout,
      });
      return Object.entries(headers).find(([name]) => name.toLowerCase() === 'date')?.[1];
    }
  : undefined;
