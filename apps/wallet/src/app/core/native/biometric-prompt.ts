import { Injectable } from '@angular/core';
import { BiometricAuth, BiometryType } from '@aparajita/capacitor-biometric-auth';
import { Capacitor } from '@capacitor/core';

/** The phone's own question for a finger or a face. */
@Injectable({
  providedIn: 'root',
  useFactory: () => (Capacitor.isNativePlatform() ? new PhoneBiometricPrompt() : new BrowserBiometricPrompt()),
})
export abstract class BiometricPrompt {
  /** The kind of sensor that can be used now. Fails when there is none, or none that knows the user. */
  abstract sensor(): Promise<'fingerprint' | 'face' | 'biometric'>;
  /** Fails unless the phone recognises its user. */
  abstract ask(texts: BiometricTexts): Promise<void>;
}

/** What the phone shows. Only Android has a title. */
export interface BiometricTexts {
  title: string;
  reason: string;
  cancel: string;
}

class PhoneBiometricPrompt extends BiometricPrompt {
  async sensor(): Promise<'fingerprint' | 'face' | 'biometric'> {
    const { isAvailable, biometryType, reason } = await BiometricAuth.checkBiometry();
    if (!isAvailable) throw new Error(reason);
    switch (biometryType) {
      case BiometryType.touchId:
      case BiometryType.fingerprintAuthentication:
        return 'fingerprint';
      case BiometryType.faceId:
      case BiometryType.faceAuthentication:
        return 'face';
      case BiometryType.none:
      case BiometryType.irisAuthentication:
        return 'biometric';
    }
  }

  ask({ title, reason, cancel }: BiometricTexts): Promise<void> {
    // The phone's passcode is no substitute: the wallet has its own PIN.
    return BiometricAuth.authenticate({
      androidTitle: title,
      reason,
      cancelTitle: cancel,
      allowDeviceCredential: false,
      iosFallbackTitle: '',
    });
  }
}

class BrowserBiometricPrompt extends BiometricPrompt {
  constructor() {
    super();
    console.warn('A browser has no biometric prompt: the PIN is asked for instead.');
  }

  async sensor(): Promise<'fingerprint'> {
    return 'fingerprint';
  }

  async ask(): Promise<void> {
    throw new Error('A browser recognises nobody');
  }
}
