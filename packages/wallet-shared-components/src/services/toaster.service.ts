import { Injectable, inject } from '@angular/core';
import type { AlertOptions, ToastOptions } from '@ionic/angular';
import { TranslateService } from '@ngx-translate/core';
import { EMPTY, Subject, forkJoin, type Observable } from 'rxjs';
import { CommonService } from './common.service';

/** Milliseconds for which an error toast is shown, or one with news. */
export const toastDuration = 2500;

/** A translation key or a ready text. */
interface Message {
  message: string;
}

/** Shows toasts and alerts. For a yes-or-no question the app has `Dialogs.confirm`. */
@Injectable({ providedIn: 'root' })
export class ToasterService {
  private readonly common = inject(CommonService);
  private readonly translate = inject(TranslateService);

  private readonly toasts = new Subject<ToastOptions>();
  private readonly alerts = new Subject<AlertOptions>();
  private readonly dismissals = new Subject<string>();

  readonly toaster$ = this.toasts.asObservable();
  readonly alert$ = this.alerts.asObservable();
  readonly dismissal$ = this.dismissals.asObservable();

  /** Shows a toast for a second, or for its own `duration`. */
  show(toast: ToastOptions & Message): Observable<ToastOptions> {
    this.common.logEvent(`toasterShow_${toast.message}`, {});
    forkJoin({
      message: this.translate.get(toast.message),
      header: this.translate.get(toast.header ?? ''),
    }).subscribe(({ message, header }: { message: string; header: unknown }) => {
      const text = textOr(toast.header, header);
      this.toasts.next({ ...toast, message, duration: toast.duration ?? 1000, ...(text && { header: text }) });
    });
    return this.toaster$;
  }

  /** Closes the toast that was shown with this `id`, if it is still open. */
  dismiss(id: string): void {
    this.dismissals.next(id);
  }

  /** Shows an alert, by default with an OK button. The texts of a caller's own buttons are already translated. */
  alert(alert: AlertOptions & Message): Observable<never> {
    this.common.logEvent(`toasterAlert_${alert.message}`, {});
    this.alerts.next({
      buttons: [this.translate.instant('ZerlinAction.Ok') as string],
      ...alert,
      message: withoutMarkup(this.translate.instant(alert.message) as string),
      ...(alert.header && { header: textOr(alert.header, this.translate.instant(alert.header)) }),
    });
    return EMPTY;
  }

  /** Shows an error toast. */
  toastMessage(message: string): void {
    this.show({ message, color: 'danger', duration: toastDuration, position: 'top', animated: true });
  }
}

/** The name of a product can equal the key of a group of texts. */
const textOr = <Name extends string | undefined>(name: Name, translation: unknown): Name | string =>
  typeof translation === 'string' ? translation : name;

/** Some translations have markup, which an alert would show as it stands. */
const withoutMarkup = (text: string): string => text.replace(/ *<br ?\/?> */g, '\n').replace(/<\/?b>/g, '');
