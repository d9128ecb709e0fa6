import { Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { defer, interval, map, repeat, switchMap, type Observable } from 'rxjs';
import { environment } from '../../../environments/environment';

/** Reads QR codes in the camera's picture. In a browser it always sees one test certificate. */
@Injectable({
  providedIn: 'root',
  useFactory: () => (Capacitor.isNativePlatform() ? new PhoneQrCodes() : new BrowserQrCodes()),
})
export abstract class QrCodeService {
  /** Emits for each frame that it reads: the code's text, or undefined if there is no code. */
  abstract scan(video: HTMLVideoElement): Observable<string | undefined>;
}

const pauseBetweenFrames = 100;

class PhoneQrCodes extends QrCodeService {
  scan(video: HTMLVideoElement): Observable<string | undefined> {
    return defer(async () => (await import('./qr-decoder')).loadDecoder()).pipe(
      switchMap((readCode) => defer(() => readCode(video)).pipe(repeat({ delay: pauseBetweenFrames }))),
    );
  }
}

class BrowserQrCodes extends QrCodeService {
  scan(): Observable<string> {
    console.warn('qr code scanner is mocked for browser');
    return interval(1000).pipe(
      map(() => `https://${environment.certificateLinkHosts.testnet[0]}/15280342,m7pw4cz9hbje`),
    );
  }
}
