/** How the page shows the camera's picture. */
export interface PhotoView {
  /** The element that the camera's picture covers, cropped to its shape. */
  video: HTMLElement;
  /** The part of it that the user sees through the frame. */
  window: HTMLElement;
  isMirrored?: boolean;
}

/** Draws what the user sees in the window on a canvas of this size. The returned context draws in the page's pixels. */
export async function cropToWindow(
  photo: Blob,
  { video, window, isMirrored }: PhotoView,
  size: { width: number; height: number },
): Promise<CanvasRenderingContext2D> {
  const picture = await createImageBitmap(photo);
  const screen = video.getBoundingClientRect();
  const part = window.getBoundingClientRect();
  const density = size.width / part.width;
  const canvas = Object.assign(document.createElement('canvas'), size);
  const pen = canvas.getContext('2d')!;

  pen.scale(density, density);
  pen.save();
  pen.translate(screen.left + screen.width / 2 - part.left, screen.top + screen.height / 2 - part.top);
  if (isMirrored) pen.scale(-1, 1);
  const zoom = Math.max(screen.width / picture.width, screen.height / picture.height); // like "object-fit: cover"
  const [width, height] = [picture.width * zoom, picture.height * zoom];
  pen.drawImage(picture, -width / 2, -height / 2, width, height);
  pen.restore();
  picture.close();
  return pen;
}

/** Rejects if the canvas is empty, or too large for the browser. */
export async function encodePicture(canvas: HTMLCanvasElement, type: 'image/jpeg' | 'image/png'): Promise<Blob> {
  const picture = await new Promise<Blob | null>((encoded) => canvas.toBlob(encoded, type, 1));
  if (!picture) throw new Error('The picture could not be encoded');
  return picture;
}
