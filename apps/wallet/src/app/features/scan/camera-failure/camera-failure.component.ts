import { Component, inject, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { videocamOffOutline } from 'ionicons/icons';
import { CameraService, type CameraFailure } from '../../../core/native/camera';

/** Says why a scan page has no picture, and what the user can do about it. */
@Component({
  selector: 'app-camera-failure',
  imports: [IonIcon, TranslatePipe],
  host: { role: 'alert' },
  templateUrl: './camera-failure.component.html',
  styleUrl: './camera-failure.component.scss',
})
export class CameraFailureComponent {
  readonly failure = input.required<CameraFailure>();
  readonly retry = output();

  protected readonly camera = inject(CameraService);

  constructor() {
    addIcons({ videocamOffOutline });
  }
}
