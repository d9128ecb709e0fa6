import { cropToWindow, encodePicture, type PhotoView } from '../../../core/helpers/pictures';

/** How many pixels of the picture there are to one of the page. */
const density = 3;

/** The square picture that the user sees in the window: the camera's, and the frame over it. */
export async function framedPhoto(photo: Blob, frame: HTMLImageElement, view: PhotoView): Promise<Blob> {
  const side = view.window.getBoundingClientRect().width;
  const size = Math.round(side * density);
  const pen = await cropToWindow(photo, view, { width: size, height: size });
  pen.drawImage(frame, 0, 0, side, side);
  return encodePicture(pen.canvas, 'image/png');
}
