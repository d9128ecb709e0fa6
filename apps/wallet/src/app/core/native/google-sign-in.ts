import { Injectable } from '@angular/core';
import { Capacitor, registerPlugin } from '@capacitor/core';
import type { SocialLoginPlugin } from '@capgo/capacitor-social-login';
import { withTimeout } from '@zerlin/zerlinjs/promise';

export interface GoogleAccount {
  accessToken: string;
  email: string;
}

export interface GoogleSignInOptions {
  scopes: readonly string[];
  webClientId: string;
}

// Registered by hand: importing the package would add the web sign-in of eight providers to the first bundle.
const SocialLogin = registerPlugin<SocialLoginPlugin>('SocialLogin');

/** The phone's sign-in to the user's Google account. */
@Injectable({
  providedIn: 'root',
  useFactory: () => (Capacitor.isNativePlatform() ? new PhoneGoogleSignIn() : new BrowserGoogleSignIn()),
})
export abstract class GoogleSignIn {
  /** The signed-in account, without showing any UI. Rejects when there is none. */
  abstract trySilently(options: GoogleSignInOptions): Promise<GoogleAccount>;
  /** Lets the user choose an account and grant the scopes. */
  abstract ask(options: GoogleSignInOptions): Promise<GoogleAccount>;
  abstract signOut(): Promise<void>;
}

// Timeouts: the plugin never answers when the phone is offline or the user leaves the sign-in.
const silentTimeout = 10_000;
const interactiveTimeout = 3 * 60_000;

class PhoneGoogleSignIn extends GoogleSignIn {
  private initialized?: Promise<void>;

  async trySilently(options: GoogleSignInOptions): Promise<GoogleAccount> {
    // Offline, the plugin would keep all others of an Android waiting for 7 seconds, also the one that reads the PIN.
    if (!navigator.onLine) throw new Error('The phone is offline');
    return withTimeout(silentTimeout, this.currentAccount(options));
  }

  async ask(options: GoogleSignInOptions): Promise<GoogleAccount> {
    await this.initialize(options);
    const login = SocialLogin.login({ provider: 'google', options: { scopes: [...options.scopes] } });
    const { result } = await withTimeout(interactiveTimeout, login);
    return result.responseType === 'online'
      ? account(result.accessToken?.token, result.profile.email)
      : account(undefined, undefined);
  }

  async signOut(): Promise<void> {
    await withTimeout(silentTimeout, SocialLogin.logout({ provider: 'google' }));
  }

  private async currentAccount(options: GoogleSignInOptions): Promise<GoogleAccount> {
    await this.initialize(options);
    const { accessToken, jwt } = await SocialLogin.getAuthorizationCode({ provider: 'google' });
    const { claims } = await SocialLogin.decodeIdToken({ idToken: jwt ?? '' });
    return account(accessToken, claims['email']);
  }

  private initialize({ webClientId }: GoogleSignInOptions): Promise<void> {
    this.initialized ??= SocialLogin.initialize({ google: { webClientId } }).catch((error: unknown) => {
      this.initialized = undefined;
      throw error;
    });
    return this.initialized;
  }
}

function account(accessToken: unknown, email: unknown): GoogleAccount {
  if (typeof accessToken !== 'string' || !accessToken) throw new Error('The sign-in gave no access');
  return { accessToken, email: typeof email === 'string' ? email : '' };
}

class BrowserGoogleSignIn extends GoogleSignIn {
  async trySilently(): Promise<GoogleAccount> {
    throw new Error('A browser has no sign-in plugin');
  }

  ask = this.trySilently;

  async signOut(): Promise<void> {
    // Nobody is signed in.
  }
}
