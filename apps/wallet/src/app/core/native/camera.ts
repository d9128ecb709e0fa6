import { Injectable, inject } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Observable, defer, of } from 'rxjs';
import { encodePicture } from '../helpers/pictures';
import { AppResume } from './app-resume';
import { OtherApps } from './other-apps';
import { phoneSettings } from './phone-settings';

export type CameraFacing = 'front' | 'rear';

export interface CameraOptions {
  /** By default the rear one. */
  facing?: CameraFacing;
  /** The wanted length of the picture's longer side. The default suits a code, which is read sooner in a small one. */
  pixels?: number;
  /** Magnifies small codes on an iPhone to twice their size, since newer ones can't focus nearer than 15 to 20 cm. */
  isForCodes?: boolean;
}

/** A running camera. */
export interface CameraPreview {
  status: 'running';
  /** A phone without the wanted camera uses its other one. */
  facing: CameraFacing;
  hasTorch: boolean;
  setTorch(isOn: boolean): Promise<void>;
  /** The current frame as a JPEG. */
  takeSnapshot(): Promise<Blob>;
}

export type CameraFailure = 'refused' | 'missing' | 'failed';
export type CameraState = CameraPreview | { status: 'off' | 'starting' | CameraFailure };

/** The phone's cameras. In a browser a stored picture stands in for them. */
@Injectable({
  providedIn: 'root',
  useFactory: () => (Capacitor.isNativePlatform() ? new PhoneCamera() : new BrowserCamera()),
})
export abstract class CameraService {
  /** Films into `video` while subscribed. The camera is off in the background, and starts again on resume. */
  abstract cameraPreview(video: HTMLVideoElement, options?: CameraOptions): Observable<CameraState>;
  /** Opens the app's page of the phone's settings, where the user can allow the camera. */
  abstract openSettings(): Promise<void>;
}

const facingModes = { front: 'user', rear: 'environment' };
const failures: Record<string, CameraFailure> = { NotAllowedError: 'refused', NotFoundError: 'missing' };

class PhoneCamera extends CameraService {
  private readonly app = inject(AppResume);
  private readonly otherApps = inject(OtherApps);

  cameraPreview(
    video: HTMLVideoElement,
    { facing = 'rear', pixels = 1280, isForCodes = false }: CameraOptions = {},
  ): Observable<CameraState> {
    const constraints = { facingMode: facingModes[facing], width: pixels, height: (pixels * 9) / 16 };
    return new Observable((subscriber) => {
      let track: MediaStreamTrack | undefined;
      let status: CameraState['status'] = 'off';
      let isPaused = document.hidden;
      let wasPausedWhileStarting = false;
      const isWanted = (): boolean => !subscriber.closed && !isPaused;

      const report = (state: CameraState): void => {
        status = state.status;
        subscriber.next(state);
      };

      const stop = (reason: 'off' | CameraFailure): void => {
        video.pause(); // it keeps its last picture until the next page is shown
        track?.stop();
        track = undefined;
        report({ status: reason });
      };

      const start = async (): Promise<void> => {
        report({ status: 'starting' });
        try {
          const stream = await openCamera(constraints, isWanted);
          const started = stream.getVideoTracks()[0]!;
          if (!isWanted()) {
            started.stop();
            return stop('off');
          }
          track = started;
          track.onended = () => stop('failed'); // another app has taken the camera
          Object.assign(video, { srcObject: stream, muted: true, playsInline: true });
          video.play().catch(() => undefined); // rejects if the camera stops before its first frame
          report(previewOf(track, video, facing, isForCodes && Capacitor.getPlatform() === 'ios'));
        } catch (error) {
          stop(failures[(error as Error).name] ?? 'failed');
        }
      };

      subscriber.add(
        this.app.$pause.subscribe(() => {
          isPaused = true;
          wasPausedWhileStarting = status === 'starting';
          if (track) stop('off');
        }),
      );
      subscriber.add(
        this.app.$resume.subscribe(() => {
          // Android's permission prompt pauses and resumes the app. Asking again after a refusal would loop.
          const isBackFromRefusal = wasPausedWhileStarting && status === 'refused';
          const shouldStart = isPaused && status !== 'starting' && !isBackFromRefusal;
          isPaused = false;
          if (shouldStart) void start();
        }),
      );
      if (!isPaused) void start();
      return () => stop('off');
    });
  }

  async openSettings(): Promise<void> {
    await (Capacitor.getPlatform() === 'ios' ? this.otherApps.open('app-settings:') : phoneSettings.openApp());
  }
}

/**
 * Many Android phones give their wide-angle or tele lens as the rear camera. It can't focus on a code nearby, as the main
 * one can, which is number 0. The names can be read only once the user has allowed the camera, so the first start may
 * open both, one after the other.
 */
async function openCamera(video: MediaTrackConstraints, isWanted: () => boolean): Promise<MediaStream> {
  const devices = navigator.mediaDevices;
  const open = (): Promise<MediaStream> => devices.getUserMedia({ video });
  if (video.facingMode !== facingModes.rear || Capacitor.getPlatform() !== 'android') return open();

  const findMain = async (): Promise<string | undefined> => {
    const cameras = await devices.enumerateDevices().catch(() => []);
    return cameras.find(({ label }) => /\b0, facing back/.test(label))?.deviceId;
  };
  // A plain `deviceId` is only a wish, and Chromium may open another camera.
  const openMain = (deviceId: string): Promise<MediaStream> =>
    devices.getUserMedia({ video: { ...video, deviceId: { exact: deviceId } } }).catch(open);

  const known = await findMain();
  if (known) return openMain(known);
  const stream = await open();
  const main = await findMain();
  const track = stream.getVideoTracks()[0]!;
  if (!main || track.getSettings().deviceId === main || !isWanted()) return stream;
  track.stop();
  return openMain(main);
}

/** What the standard types leave out. An iPhone has the zoom from iOS 17 on. */
interface Abilities {
  torch?: boolean;
  zoom?: unknown;
}

function previewOf(
  track: MediaStreamTrack,
  video: HTMLVideoElement,
  wanted: CameraFacing,
  isMagnified: boolean,
): CameraPreview {
  const { facingMode = facingModes[wanted] } = track.getSettings();
  const { torch: hasTorch = false, zoom } = track.getCapabilities() as Abilities;
  const magnified = isMagnified && !!zoom && { zoom: 2 };
  // Each call drops the constraints of the one before, so always set torch and zoom together.
  const setTorch = (torch: boolean): Promise<void> =>
    track.applyConstraints({ advanced: [{ ...(hasTorch && { torch }), ...magnified } as MediaTrackConstraintSet] });
  if (magnified) setTorch(false).catch((error: unknown) => console.warn('The camera does not zoom', error));
  return {
    status: 'running',
    facing: facingMode === facingModes.front ? 'front' : 'rear',
    hasTorch,
    setTorch,
    takeSnapshot: () => toJpeg(video, video.videoWidth, video.videoHeight),
  };
}

const storedPicture = 'assets/imgs/camera-sample.svg';

class BrowserCamera extends CameraService {
  cameraPreview(video: HTMLVideoElement, { facing = 'rear' }: CameraOptions = {}): Observable<CameraPreview> {
    return defer(() => {
      console.warn('camera preview is mocked for browser');
      video.poster = storedPicture;
      return of<CameraPreview>({
        status: 'running',
        facing,
        hasTorch: false,
        setTorch: async () => undefined,
        takeSnapshot: async () => {
          const image = Object.assign(new Image(), { src: storedPicture });
          await image.decode();
          return toJpeg(image, image.width, image.height);
        },
      });
    });
  }

  async openSettings(): Promise<void> {
    // The stored picture needs no permission.
  }
}

function toJpeg(source: CanvasImageSource, width: number, height: number): Promise<Blob> {
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  canvas.getContext('2d')!.drawImage(source, 0, 0);
  return encodePicture(canvas, 'image/jpeg'); // rejects while the camera has no picture yet
}
