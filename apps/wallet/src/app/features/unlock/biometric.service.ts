import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { catchError, defer, map, of, switchMap, type Observable } from 'rxjs';
import { environment } from '../../../environments/environment';
import { BiometricPrompt } from '../../core/native/biometric-prompt';

/** Biometric authentication. Any error counts as "not recognised". */
@Injectable({ providedIn: 'root' })
export class BiometricService {
  private readonly prompt = inject(BiometricPrompt);
  private readonly translate = inject(TranslateService);

  isFingerPrintAvailable(): Observable<boolean> {
    return succeeds(() => this.prompt.sensor());
  }

  showAuth(): Observable<boolean> {
    const texts = {
      title: environment.appDisplayName,
      reason: this.translate.instant('DigitPrint.unblockDigitalPrint') as string,
      cancel: this.translate.instant('ZerlinAction.Cancel') as string,
    };
    return this.isFingerPrintAvailable().pipe(
      switchMap((available) => (available ? succeeds(() => this.prompt.ask(texts)) : of(false))),
    );
  }
}

const succeeds = (action: () => Promise<unknown>): Observable<boolean> =>
  defer(action).pipe(
    map(() => true),
    catchError(() => of(false)),
  );
