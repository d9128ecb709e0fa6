import { Component } from '@angular/core';

/** A clear square with four corner marks. Its shadow dims everything around it. */
@Component({
  selector: 'app-qr-code-overlay',
  template: `
    <svg viewBox="0 0 300 300" aria-hidden="true">
      <path
        d="M0 70V30A30 30 0 0 1 30 0H70M230 0H270A30 30 0 0 1 300 30V70
           M300 230V270A30 30 0 0 1 270 300H230M70 300H30A30 30 0 0 1 0 270V230"
      />
    </svg>
  `,
  styles: `
    :host {
      width: min(300px, 74vw, 36vh);
      border-radius: 10%;
      box-shadow: 0 0 0 100vmax rgb(18 17 27 / 62%);
    }

    svg {
      display: block;
      overflow: visible;
      fill: none;
      stroke: #fff;
      stroke-linecap: round;
      stroke-width: 6;
    }
  `,
})
export class QrCodeOverlayComponent {}
