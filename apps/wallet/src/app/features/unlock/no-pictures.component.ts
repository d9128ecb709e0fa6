import {
  ChangeDetectorRef,
  Component,
  DOCUMENT,
  DestroyRef,
  ElementRef,
  ViewEncapsulation,
  inject,
  signal,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { filter, from, fromEvent, type Observable, type Subscription } from 'rxjs';
import { ScreenPictures } from '../../core/native/screen-pictures';

/**
 * Wraps the words of a recovery phrase, which no picture of the screen may show. They are in the DOM only while Android
 * takes none, and invisible while the app is in the background.
 */
@Component({
  selector: 'app-no-pictures',
  template: `
    @if (isSafe()) {
      <ng-content />
    }
  `,
  encapsulation: ViewEncapsulation.None, // for the wrapped elements
  styles: `
    app-no-pictures {
      display: contents;
    }

    /* "visibility: hidden" would also take the keyboard from somebody who looks each word up in another app. */
    .is-paused app-no-pictures > * {
      opacity: 0;
    }
  `,
})
export class NoPicturesComponent {
  private readonly pictures = inject(ScreenPictures);

  protected readonly isSafe = signal(false);
  private showing?: Subscription;

  constructor() {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const document = inject(DOCUMENT);
    const view = inject(ChangeDetectorRef);
    // Ionic keeps left pages in the DOM. Its events don't bubble, so they are captured.
    const ofOwnPage = (event: string): Observable<Event> =>
      fromEvent(document, event, { capture: true }).pipe(
        filter(({ target }) => (target as Node).contains(element)),
        takeUntilDestroyed(),
      );
    ofOwnPage('ionViewWillEnter').subscribe(() => this.show());
    ofOwnPage('ionViewDidLeave').subscribe(() => {
      this.hide();
      view.detectChanges(); // Ionic detaches a left page from change detection
    });
    inject(DestroyRef).onDestroy(() => this.hide());
    this.show();
  }

  private show(): void {
    this.showing ??= from(this.pictures.forbid(this)).subscribe(() => this.isSafe.set(true));
  }

  private hide(): void {
    this.showing?.unsubscribe();
    this.showing = undefined;
    this.isSafe.set(false);
    this.pictures.allow(this);
  }
}
