/** How many pixels of the picture there are to one of the page. */
const density = 3;

export interface PhotoView {
  /** The element that the camera's picture covers, cropped to its shape. */
  video: HTMLElement;
  /** The square part of it that the user sees through the frame. */
  window: HTMLElement;
  isMirrored: boolean;
}

/** The square picture that the user sees in the window: the camera's, and the frame over it. */
export async function framedPhoto(
  photo: Blob,
  frame: HTMLImageElement,
  { video, window, isMirrored }: PhotoView,
): Promise<Blob> {
  const picture = await createImageBitmap(photo);
  const screen = video.getBoundingClientRect();
  const { left, top, width: side } = window.getBoundingClientRect();
  const size = Math.round(side * density);
  const canvas = Object.assign(document.createElement('canvas'), { width: size, height: size });
  const pen = canvas.getContext('2d')!;

  pen.scale(size / side, size / side);
  pen.save();
  pen.translate(screen.left + screen.width / 2 - left, screen.top + screen.height / 2 - top);
  if (isMirrored) pen.scale(-1, 1);
  const zoom = Math.max(screen.width / picture.width, screen.height / picture.height); // like "object-fit: cover"
  const [width, height] = [picture.width * zoom, picture.height * zoom];
  pen.drawImage(picture, -width / 2, -height / 2, width, height);
  pen.restore();
  pen.drawImage(frame, 0, 0, side, side);
  picture.close();

  const png = await new Promise<Blob | null>((encoded) => canvas.toBlob(encoded, 'image/png'));
  if (!png) throw new Error('The picture could not be encoded');
  return png;
}
