import { Component, afterNextRender, input, output, viewChild, type ElementRef } from '@angular/core';

/** Draws a link as a QR code, once. The code has no margin: the host leaves a light one around it. */
@Component({
  selector: 'angular-qr-code',
  template: '<canvas #canvas aria-hidden="true"></canvas>',
  styles: `
    :host {
      display: block;
    }

    canvas {
      display: block;
      width: 100% !important; /* the library sets its own size inline */
      height: 100% !important;
      image-rendering: pixelated;
    }
  `,
})
export class QrCodeComponent {
  readonly link = input.required<string>();
  /** The code was not drawn: the library did not arrive, or the link is too long. */
  readonly failed = output();

  private readonly canvas = viewChild.required<ElementRef<HTMLCanvasElement>>('canvas');

  constructor() {
    afterNextRender(() =>
      drawQrCode(this.canvas().nativeElement, this.link()).catch((error: unknown) => {
        console.warn('The QR code was not drawn', error);
        this.failed.emit();
      }),
    );
  }
}

export const loadQrCodes = () => import('qrcode');

export async function drawQrCode(canvas: HTMLCanvasElement, text: string, width = 160): Promise<void> {
  const { default: qrcode } = await loadQrCodes();
  await qrcode.toCanvas(canvas, text, { errorCorrectionLevel: 'L', margin: 0, width });
}
