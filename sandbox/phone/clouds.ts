import { accessTokenFor, driveAccount } from '../services/drive.ts';
import type { NativePlugins } from './plugins.ts';
import type { PhoneMemory } from './storage.ts';

/** Fake plugins for Google sign-in and iCloud. */
export const cloudPlugins = (memory: PhoneMemory): NativePlugins => ({
  SocialLogin: {
    initialize: () => undefined,
    login: ({ options }: { options: { scopes: string[] } }) => {
      const token = accessTokenFor(options.scopes.filter((scope) => !memory.untickedScopes.includes(scope)));
      memory.googleToken = token;
      const { email } = driveAccount;
      return { provider: 'google', result: { responseType: 'online', accessToken: { token }, profile: { email } } };
    },
    // Still that of the last sign-in, whatever the user would tick by now.
    getAuthorizationCode: () => {
      if (!memory.googleToken) throw new Error('User is not logged in');
      return { jwt: 'header.claims.signature', accessToken: memory.googleToken };
    },
    decodeIdToken: () => ({ claims: { email: driveAccount.email } }),
    logout: () => {
      memory.googleToken = undefined;
    },
  },
  CloudStore: {
    load: () => ({ document: memory.iCloud.size ? Object.fromEntries(memory.iCloud) : undefined }),
    save: ({ document, overwrite }: { document: object; overwrite: boolean }) => {
      if (overwrite) memory.iCloud.clear();
      for (const [member, value] of Object.entries(document)) memory.iCloud.set(member, value);
    },
  },
});
