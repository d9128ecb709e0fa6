import type { Page } from 'playwright-core';
import QRCode from 'qrcode';
import { installCamera, type CameraAnswer, type CameraWindow, type HeldPicture } from './camera-in-page.ts';

/**
 * A phone's camera. It films a grey wall, or the QR code that a test holds before it.
 *
 *     await phone.camera.hold(certificate.link);
 *     phone.camera.permission = 'refused';
 */
export class PhoneCamera {
  /** A promise stands for an open prompt: the user answers when it resolves. */
  permission: 'granted' | 'refused' | Promise<'granted' | 'refused'> = 'granted';
  /** A busy camera is held by another app. */
  hardware: 'working' | 'missing' | 'busy' = 'working';
  hasTorch = true;
  /** False on an iPhone with iOS 16. */
  hasZoom = true;
  /** An Android phone that opens its wide-angle lens as the rear camera. That one sees a code only as a blur. */
  opensWideAngle = false;
  /** The camera does not start until this resolves. */
  warmUp?: Promise<unknown>;
  /** How often the app has asked for the camera. */
  requests = 0;

  readonly #page: Page;
  #held: HeldPicture = { src: '' };

  constructor(page: Page) {
    this.#page = page;
  }

  async connect(platform: 'android' | 'ios'): Promise<void> {
    const context = this.#page.context();
    // Android pauses the app for its prompt even if the user has refused for good and sees none.
    await context.exposeFunction('cameraPausesApp', () => platform === 'android' && this.permission !== 'granted');
    await context.exposeFunction('requestCamera', () => this.#answer());
    await context.addInitScript(installCamera);
  }

  /** Holds the QR code of a text before the lens, until the next `hold` or `lookAway`. */
  async hold(text: string): Promise<void> {
    await this.#show({ src: await QRCode.toDataURL(text, { width: 380 }) });
  }

  /** Holds a code of 7 mm before the lens, such as one on a clasp. Newer iPhones can't focus nearer than 20 cm. */
  async holdSmall(text: string): Promise<void> {
    const src = await QRCode.toDataURL(text, { width: 380, errorCorrectionLevel: 'H' }); // as it may get scratched
    await this.#show({ src, isSmall: true });
  }

  /** Holds a label with two codes before the lens: one in the middle of the frame, and a smaller one above it. */
  async holdLabel(above: string, framed: string): Promise<void> {
    const [small, large] = await Promise.all([above, framed].map((text) => QRCode.toDataURL(text)));
    const codes = `<image href="${small}" x="140" width="120" /><image href="${large}" x="110" y="110" width="180" />`;
    const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="400" height="400">${codes}</svg>`;
    await this.#show({ src: `data:image/svg+xml,${encodeURIComponent(svg)}` });
  }

  /** Holds a square PNG picture before the lens, such as a screenshot of a code on another phone. */
  holdPicture(picture: Buffer): Promise<void> {
    return this.#show({ src: `data:image/png;base64,${picture.toString('base64')}` });
  }

  lookAway(): Promise<void> {
    return this.#show({ src: '' });
  }

  /** How many streams of the camera are running. Zero when the camera is off. */
  liveTracks(): Promise<number> {
    return this.#countTracks('live');
  }

  /** How many streams have started and stopped since the page was loaded. */
  endedTracks(): Promise<number> {
    return this.#countTracks('ended');
  }

  /** Which camera is running: "user" is the front one, "environment" the rear one. */
  facing(): Promise<string | undefined> {
    return this.#page.evaluate(
      () =>
        (window as unknown as CameraWindow).camera.tracks.find((track) => track.readyState === 'live')?.getSettings()
          .facingMode,
    );
  }

  /** 1 is the usual angle of view. */
  zoom(): Promise<number> {
    return this.#page.evaluate(
      () => (window as unknown as CameraWindow).camera.tracks.find((track) => track.readyState === 'live')?.zoom ?? 1,
    );
  }

  isTorchOn(): Promise<boolean> {
    return this.#page.evaluate(() =>
      (window as unknown as CameraWindow).camera.tracks.some((track) => track.readyState === 'live' && track.isTorchOn),
    );
  }

  #countTracks(state: MediaStreamTrackState): Promise<number> {
    return this.#page.evaluate(
      (state) => (window as unknown as CameraWindow).camera.tracks.filter((track) => track.readyState === state).length,
      state,
    );
  }

  async #show(held: HeldPicture): Promise<void> {
    this.#held = { isSmall: false, ...held };
    await this.#page.evaluate(
      (held) => void Object.assign((window as unknown as CameraWindow).camera.held, held),
      this.#held,
    );
  }

  async #answer(): Promise<CameraAnswer> {
    this.requests++;
    this.permission = await this.permission;
    await this.warmUp;
    const fault = { working: undefined, missing: 'NotFoundError', busy: 'NotReadableError' }[this.hardware];
    const error = this.permission === 'refused' ? 'NotAllowedError' : fault;
    const { hasTorch, hasZoom, opensWideAngle } = this;
    return { error, hasTorch, hasZoom, opensWideAngle, held: this.#held };
  }
}
