import { Component, ElementRef, booleanAttribute, inject, input } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { StyleService } from '../services/style.service';
import { setCustomProperties } from './custom-properties';

/** A turning ring on a panel that fills its box. */
@Component({
  selector: 'lib-loading-spinner',
  template: `
    @if (loading()) {
      <div class="panel" [class.full-screen]="fullScreen()" [style.background]="background()">
        <div class="ring" [class.small]="smallSpinner()"></div>
      </div>
    }
  `,
  styles: `
    .panel {
      position: relative;
      z-index: 1001;
      display: grid;
      width: 100%;
      height: 100%;
      place-items: center;
    }

    .full-screen {
      position: absolute;
      top: 0;
      left: 0;
    }

    .ring {
      box-sizing: border-box;
      width: 40px;
      aspect-ratio: 1;
      border: 4px solid #dedede;
      border-top-color: var(--zerlin-spinner-color, #000);
      border-radius: 50%;
      animation: turn 0.8s linear infinite;
    }

    .small {
      width: 24px;
    }

    @keyframes turn {
      to {
        transform: rotate(1turn);
      }
    }
  `,
})
export class LoadingSpinnerComponent {
  readonly loading = input(false, { transform: booleanAttribute });
  /** Lays the panel over its positioned container. */
  readonly fullScreen = input(true, { transform: booleanAttribute });
  readonly background = input('rgb(239, 239, 239)');
  readonly smallSpinner = input(false, { transform: booleanAttribute });

  constructor() {
    const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
    inject(StyleService)
      .customStyle.pipe(takeUntilDestroyed())
      .subscribe(({ spinnerColor }) => setCustomProperties(nativeElement, { '--zerlin-spinner-color': spinnerColor }));
  }
}
