/** What the phone's camera answers to a request for its picture. */
export interface CameraAnswer {
  /** The name of the `DOMException` with which the request fails. */
  error?: string;
  hasTorch: boolean;
  /** Data URL of the picture held before the lens. */
  picture: string;
}

export interface CameraWindow {
  /** Whether the request shows a permission prompt that pauses the app. */
  cameraPausesApp(): Promise<boolean>;
  requestCamera(): Promise<CameraAnswer>;
  firePluginEvent(plugin: string, event: string, value: unknown): void;
  camera: { held: HTMLImageElement; tracks: (MediaStreamTrack & { isTorchOn?: boolean })[] };
}

/**
 * Replaces `getUserMedia` by a stream of a canvas. Runs in the page before the app's scripts.
 * It is serialised to the browser, so it can use only types from this file.
 */
export function installCamera(): void {
  if (!navigator.mediaDevices) return; // an opaque or insecure frame
  const page = window as unknown as CameraWindow;
  const { held, tracks } = (page.camera = { held: new Image(), tracks: [] } as CameraWindow['camera']);

  function film(hasTorch: boolean, facingMode?: string): MediaStream {
    const canvas = Object.assign(document.createElement('canvas'), { width: 720, height: 1280 });
    const pen = canvas.getContext('2d')!;
    const stream = canvas.captureStream();
    const track: (typeof tracks)[number] = stream.getVideoTracks()[0]!;
    const draw = (): void => {
      if (track.readyState === 'ended') return;
      pen.fillStyle = 'gray';
      pen.fillRect(0, 0, 720, 1280);
      if (held.naturalWidth) pen.drawImage(held, 170, 450, 380, 380);
      setTimeout(draw, 100);
    };
    draw();
    track.getSettings = () => ({ facingMode });
    track.getCapabilities = () => (hasTorch ? { torch: true } : {}) as MediaTrackCapabilities;
    track.applyConstraints = async (constraints) => {
      if (!hasTorch) throw new DOMException('Unsupported constraint', 'OverconstrainedError');
      track.isTorchOn = (constraints?.advanced?.[0] as { torch?: boolean } | undefined)?.torch;
    };
    tracks.push(track);
    return stream;
  }

  navigator.mediaDevices.getUserMedia = async ({ video } = {}) => {
    const pausesApp = await page.cameraPausesApp();
    if (pausesApp) page.firePluginEvent('App', 'pause', null);
    const { error, hasTorch, picture } = await page.requestCamera();
    // Android reports the user's answer first, and resumes the app after it.
    if (pausesApp) setTimeout(() => page.firePluginEvent('App', 'resume', null), 50);
    if (error) throw new DOMException('The camera is not available', error);
    held.src = picture;
    return film(hasTorch, (video as { facingMode?: string }).facingMode);
  };
}
