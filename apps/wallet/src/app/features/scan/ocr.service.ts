import { HttpClient } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { defer, map, repeat, retry, switchMap, takeWhile, tap, type Observable } from 'rxjs';
import * as v from 'valibot';
import { environment } from '../../../environments/environment';
import type { CameraPreview } from '../../core/native/camera';
import { isUnanswered, messageOfFailure } from '../../core/platform/failures';
import { parseReply } from '../../core/platform/requests';
import { EventLoggerService } from '../../core/reporting/event-logger.service';

const OcrReply = v.nullish(v.looseObject({ deeplink: v.nullish(v.string()) }));
const pauseAfterFailure = 1000;

/** Finds a product's certificate by the serial number in photos of it. */
@Injectable({ providedIn: 'root' })
export class OcrService {
  private readonly eventLogger = inject(EventLoggerService);
  private readonly http = inject(HttpClient);
  private readonly toaster = inject(ToasterService);

  /**
   * Uploads one photo after the other. Emits undefined for each without a serial number, then the link, and ends. It goes
   * on after a failure, and tells the user if the service is out of reach.
   */
  scan(camera: Pick<CameraPreview, 'takeSnapshot'>): Observable<string | undefined> {
    let isTold = false;
    const tellOnce = (error: unknown): void => {
      if (isTold || !isUnanswered(error)) return;
      isTold = true;
      this.toaster.toastMessage(messageOfFailure(error));
    };
    return defer(() => camera.takeSnapshot()).pipe(
      switchMap((photo) => this.readSerialNumber(photo)),
      tap({ next: () => (isTold = false), error: tellOnce }),
      retry({ delay: pauseAfterFailure }),
      repeat(),
      takeWhile((link) => !link, true),
      tap((link) => link && this.eventLogger.logEvent('scan_ocr')),
    );
  }

  private readSerialNumber(photo: Blob): Observable<string | undefined> {
    const form = new FormData();
    form.set('file', photo);
    return this.http
      .post<unknown>(environment.ocrUrl, form)
      .pipe(map((reply) => parseReply(OcrReply, reply)?.deeplink || undefined));
  }
}
