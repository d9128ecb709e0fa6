import { Component, computed, effect, inject, linkedSignal, signal, viewChild, type ElementRef } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { addIcons } from 'ionicons';
import { arrowBack, cameraReverseOutline, close, shareOutline } from 'ionicons/icons';
import { map, of, switchMap } from 'rxjs';
import { isWebAddress, parseUrl } from '../../../core/helpers/parse-url';
import { singleFlight } from '../../../core/helpers/single-flight';
import { CameraService, type CameraFacing, type CameraState } from '../../../core/native/camera';
import { ShareSheet } from '../../../core/native/share-sheet';
import { NavigationService } from '../../../core/platform/navigation.service';
import { statusBarOfPage } from '../../../core/platform/status-bar.service';
import { framedPhoto } from './framed-photo';

const frameTimeout = 30_000;

/** Takes a photo through a brand's frame, and shares it. */
@Component({
  selector: 'app-share-photo',
  imports: [IonHeader, IonIcon, IonTitle, IonToolbar, TranslatePipe],
  templateUrl: './share-photo.page.html',
  styleUrl: './share-photo.page.scss',
})
export class SharePhotoPage {
  private readonly navigation = inject(NavigationService);
  private readonly sheet = inject(ShareSheet);
  private readonly toaster = inject(ToasterService);
  protected readonly cameras = inject(CameraService);

  private readonly video = viewChild.required<ElementRef<HTMLVideoElement>>('video');
  private readonly window = viewChild.required<ElementRef<HTMLElement>>('window');
  private readonly frame = viewChild<ElementRef<HTMLImageElement>>('frame');

  protected readonly overlayImgUrl = toSignal(
    inject(ActivatedRoute).queryParamMap.pipe(map((query) => query.get('overlayImg') ?? '')),
    { initialValue: '' },
  );
  /** No other frame is loaded: a brand may name any address. */
  protected readonly hasWebAddress = computed(() => isWebAddress(parseUrl(this.overlayImgUrl())));
  protected readonly frameState = linkedSignal<string, 'loading' | 'shown' | 'failed'>({
    source: this.overlayImgUrl,
    computation: () => (this.hasWebAddress() ? 'loading' : 'failed'),
  });

  /** Set anew to start the camera again. */
  private readonly wantedCamera = signal<{ facing: CameraFacing }>({ facing: 'front' });
  // It follows the URL, so that the camera also stops when another page covers this one.
  private readonly isPageShown = toSignal(this.navigation.isShown('/share-photo'));
  protected readonly camera = toSignal(
    toObservable(
      computed(() => (this.isPageShown() && this.frameState() !== 'failed' ? this.wantedCamera() : undefined)),
    ).pipe(
      switchMap((wanted) =>
        wanted
          ? this.cameras.cameraPreview(this.video().nativeElement, { ...wanted, pixels: 1920 })
          : of<CameraState>({ status: 'off' }),
      ),
    ),
    { initialValue: { status: 'off' } satisfies CameraState },
  );
  protected readonly preview = computed(() => {
    const camera = this.camera();
    return camera.status === 'running' ? camera : undefined;
  });
  protected readonly isReady = computed(() => !!this.preview() && this.frameState() === 'shown');
  /** The front camera's picture is mirrored, and so is the photo: it shows what the user saw. */
  protected readonly isMirrored = computed(() => this.preview()?.facing === 'front');

  /** The framed photo. While there is none, the page shows what the camera films. */
  protected readonly photo = linkedSignal<string, { file: Blob; url: string } | undefined>({
    source: this.overlayImgUrl,
    computation: () => undefined,
  });

  constructor() {
    addIcons({ arrowBack, cameraReverseOutline, close, shareOutline });
    statusBarOfPage(
      () => 'blackBackground',
      () => true,
    );
    effect((onCleanup) => {
      if (this.frameState() !== 'loading') return;
      const timer = setTimeout(() => this.frameState.set('failed'), frameTimeout);
      onCleanup(() => clearTimeout(timer));
    });
    effect((onCleanup) => {
      const photo = this.photo();
      if (photo) onCleanup(() => URL.revokeObjectURL(photo.url));
    });
  }

  protected readonly take = singleFlight(async () => {
    const frame = this.frame()?.nativeElement;
    const preview = this.preview();
    if (!frame || !preview) return;
    try {
      const [video, window, isMirrored] = [this.video().nativeElement, this.window().nativeElement, this.isMirrored()];
      const file = await framedPhoto(await preview.takeSnapshot(), frame, { video, window, isMirrored });
      this.photo.set({ file, url: URL.createObjectURL(file) });
    } catch (error) {
      console.warn('Error share-photo', error);
      this.toaster.toastMessage('Error.GenericMessage');
    }
  });

  protected readonly share = singleFlight(async () => {
    const content = this.photo()?.file;
    if (!content) return;
    try {
      await this.sheet.openFile({ subject: 'zerlin-wallet', name: 'photo.png', content });
    } catch (error) {
      console.warn('The photo was not shared', error);
      this.toaster.toastMessage('Error.GenericMessage');
    }
  });

  protected reset(): void {
    this.photo.set(undefined);
  }

  protected changeCamera(): void {
    this.wantedCamera.update(({ facing }) => ({ facing: facing === 'front' ? 'rear' : 'front' }));
  }

  protected restartCamera(): void {
    this.wantedCamera.update((wanted) => ({ ...wanted }));
  }

  protected onClickNavBack(): void {
    this.navigation.back();
  }
}
