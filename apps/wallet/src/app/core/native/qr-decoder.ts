import { prepareZXingModule, purgeZXingModule, readBarcodes, type ReadResult } from 'zxing-wasm/reader';
import wasm from 'zxing-wasm/reader/zxing_reader.wasm';

/** Frames are cut to a central square and scaled to this many pixels: a whole frame takes three times as long. */
const size = 540;

// Without this the library fetches its WebAssembly from a CDN.
const overrides = { locateFile: () => wasm };

/** Resolves with a function that reads the QR code in a video's current frame. */
export async function loadDecoder(): Promise<(video: HTMLVideoElement) => Promise<string | undefined>> {
  try {
    await prepareZXingModule({ overrides, fireImmediately: true });
  } catch (error) {
    purgeZXingModule(); // the library would cache the failure
    throw error;
  }
  const canvas = Object.assign(document.createElement('canvas'), { width: size, height: size });
  const pen = canvas.getContext('2d', { willReadFrequently: true })!;
  let isClose = false;

  return async (video) => {
    const { videoWidth: width, videoHeight: height } = video;
    // After a frame without a code, the next one is cut closer: that shows small codes, which scaling down would blur.
    const side = Math.min(width, height) * (isClose ? 0.75 : 1);
    if (!side) return undefined;
    pen.drawImage(video, (width - side) / 2, (height - side) / 2, side, side, 0, 0, size, size);
    const codes = await readBarcodes(pen.getImageData(0, 0, size, size), { formats: ['QRCode'] });
    const [aimedAt] = codes.sort((code, other) => distanceToCentre(code) - distanceToCentre(other));
    isClose = !isClose && !aimedAt;
    return aimedAt?.text || undefined;
  };
}

/** The library lists codes from top to bottom, but the user holds the wanted one in the frame, which is in the middle. */
const distanceToCentre = ({ position: { topLeft, bottomRight } }: ReadResult): number =>
  Math.hypot(topLeft.x + bottomRight.x - size, topLeft.y + bottomRight.y - size) / 2;
