import { Injectable } from '@angular/core';
import { BiometricAuth, BiometryType } from '@aparajita/capacitor-biometric-auth';
import { Capacitor } from '@capacitor/core';

/** The phone's fingerprint or face prompt. */
@Injectable({
  providedIn: 'root',
  useFactory: () => (Capacitor.isNativePlatform() ? new PhoneBiometricPrompt() : new BrowserBiometricPrompt()),
})
export abstract class BiometricPrompt {
  /** The kind of sensor that can be used now. Rejects when there is none, or nobody is enrolled. */
  abstract sensor(): Promise<'fingerprint' | 'face' | 'biometric'>;
  /** Fails unless the phone recognises its user. */
  abstract ask(texts: BiometricTexts): Promise<void>;
}

/** The texts of the prompt. Only Android shows the title. */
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
    // No fallback to the phone's passcode: the wallet has its own PIN.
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
