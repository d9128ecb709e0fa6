/** What the phone's camera answers to a request for its picture. */
export interface CameraAnswer {
  /** The name of the `DOMException` with which the request fails. */
  error?: string;
  hasTorch: boolean;
  hasZoom: boolean;
  opensWideAngle: boolean;
  held: HeldPicture;
}

export interface HeldPicture {
  /** Data URL. */
  src: string;
  /** It is 8 mm wide, and 20 cm before the lens. All else fills the frame, as the user moves it. */
  isSmall?: boolean;
}

export interface CameraWindow {
  /** Whether the request shows a permission prompt that pauses the app. */
  cameraPausesApp(): Promise<boolean>;
  requestCamera(): Promise<CameraAnswer>;
  firePluginEvent(plugin: string, event: string, value: unknown): void;
  camera: {
    held: HTMLImageElement & HeldPicture;
    tracks: (MediaStreamTrack & { isTorchOn?: boolean; zoom?: number })[];
  };
}

/**
 * Replaces `getUserMedia` by a stream of a canvas. Runs in the page before the app's scripts.
 * It is serialised to the browser, so it can use only types from this file.
 */
export function installCamera(): void {
  if (!navigator.mediaDevices) return; // an opaque or insecure frame
  const page = window as unknown as CameraWindow;
  const { held, tracks } = (page.camera = { held: new Image(), tracks: [] } as CameraWindow['camera']);

  function film({ hasTorch, hasZoom }: CameraAnswer, facingMode?: string, deviceId?: string): MediaStream {
    const canvas = Object.assign(document.createElement('canvas'), { width: 720, height: 1280 });
    const pen = canvas.getContext('2d')!;
    const stream = canvas.captureStream();
    const track: (typeof tracks)[number] = stream.getVideoTracks()[0]!;
    const draw = (): void => {
      if (track.readyState === 'ended') return;
      pen.fillStyle = 'gray';
      pen.fillRect(0, 0, 720, 1280);
      const width = held.isSmall ? 39 * (track.zoom ?? 1) : 380;
      const [left, top] = [360 - width / 2, 640 - width / 2];
      pen.filter = deviceId === 'wide' ? 'blur(20px)' : 'none';
      if (held.naturalWidth) pen.drawImage(held, left, top, width, width);
      setTimeout(draw, 100);
    };
    draw();
    track.getSettings = () => ({ facingMode, deviceId });
    const abilities = { ...(hasTorch && { torch: true }), ...(hasZoom && { zoom: { min: 1, max: 10 } }) };
    track.getCapabilities = () => abilities as MediaTrackCapabilities;
    track.applyConstraints = async ({ advanced: [wanted = {}] = [] } = {}) => {
      const isAble = Object.keys(wanted).every((ability) => ability in abilities);
      if (!isAble) throw new DOMException('Unsupported constraint', 'OverconstrainedError');
      const { torch, zoom } = wanted as { torch?: boolean; zoom?: number };
      Object.assign(track, { isTorchOn: torch, zoom }); // what is not named ends
    };
    tracks.push(track);
    return stream;
  }

  navigator.mediaDevices.getUserMedia = async ({ video } = {}) => {
    const pausesApp = await page.cameraPausesApp();
    if (pausesApp) page.firePluginEvent('App', 'pause', null);
    const answer = await page.requestCamera();
    // Android reports the user's answer first, and resumes the app after it.
    if (pausesApp) setTimeout(() => page.firePluginEvent('App', 'resume', null), 50);
    if (answer.error) throw new DOMException('The camera is not available', answer.error);
    Object.assign(held, answer.held);
    const { facingMode, deviceId } = video as { facingMode?: string; deviceId?: { exact?: string } };
    // Chromium may overlook a `deviceId` that is not exact.
    return film(answer, facingMode, deviceId?.exact ?? (answer.opensWideAngle ? 'wide' : 'main'));
  };

  navigator.mediaDevices.enumerateDevices = async () => {
    const kind = 'videoinput';
    const cameras = [
      { kind, deviceId: 'wide', label: 'camera2 2, facing back' },
      { kind, deviceId: 'front', label: 'camera2 1, facing front' },
      { kind, deviceId: 'main', label: 'camera2 0, facing back' },
    ];
    return (tracks.length ? cameras : []) as MediaDeviceInfo[];
  };
}
