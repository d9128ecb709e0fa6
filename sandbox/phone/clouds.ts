import { driveAccount } from '../services/drive.ts';
import type { NativePlugins } from './plugins.ts';
import type { PhoneMemory } from './storage.ts';

/** Fake plugins for Google sign-in and iCloud. */
export const cloudPlugins = (memory: PhoneMemory): NativePlugins => ({
  SocialLogin: {
    initialize: () => undefined,
    login: () => {
      memory.isSignedIn = true;
      const { accessToken: token, email } = driveAccount;
      return { provider: 'google', result: { responseType: 'online', accessToken: { token }, profile: { email } } };
    },
    getAuthorizationCode: () => {
      if (!memory.isSignedIn) throw new Error('User is not logged in');
      return { jwt: 'header.claims.signature', accessToken: driveAccount.accessToken };
    },
    decodeIdToken: () => ({ claims: { email: driveAccount.email } }),
    logout: () => {
      memory.isSignedIn = false;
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
