import {
  Component,
  DestroyRef,
  afterNextRender,
  inject,
  input,
  output,
  viewChild,
  type ElementRef,
} from '@angular/core';

/** Draws a link as a QR code, as large as fits. The code has no margin: the host leaves a light one around it. */
@Component({
  selector: 'angular-qr-code',
  template: '<canvas #canvas aria-hidden="true"></canvas>',
  styles: `
    :host {
      display: block;
    }

    canvas {
      display: block;
      width: 100%;
      height: 100%;
      aspect-ratio: 1;
      contain: size; /* what is drawn must not make it larger */
      contain-intrinsic-size: 160px;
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
    const destroyRef = inject(DestroyRef);
    afterNextRender(() => {
      const canvas = this.canvas().nativeElement;
      const draw = () =>
        drawQrCode(canvas, this.link()).catch((error: unknown) => {
          console.warn('The QR code was not drawn', error);
          this.failed.emit();
        });
      const observer = new ResizeObserver(() => void draw());
      observer.observe(canvas);
      destroyRef.onDestroy(() => observer.disconnect());
    });
  }
}

export const loadQrCodes = () => import('qrcode');

/** Each square is a whole number of the screen's pixels wide, or some would be wider than others. */
async function drawQrCode(canvas: HTMLCanvasElement, text: string): Promise<void> {
  const { default: qrcode } = await loadQrCodes();
  const { size, data } = qrcode.create(text, { errorCorrectionLevel: 'L' }).modules;
  const width = Math.round(canvas.clientWidth * devicePixelRatio);
  const square = Math.floor(width / size);
  const start = Math.floor((width - square * size) / 2);
  canvas.width = canvas.height = width;
  const pen = canvas.getContext('2d')!;
  pen.fillStyle = '#fff';
  pen.fillRect(0, 0, width, width);
  pen.fillStyle = '#000';
  pen.translate(start, start);
  pen.scale(square, square);
  data.forEach((isDark, index) => {
    if (isDark) pen.fillRect(index % size, Math.floor(index / size), 1, 1);
  });
}
