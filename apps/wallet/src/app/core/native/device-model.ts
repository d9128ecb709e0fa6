import { Injectable } from '@angular/core';
import { Device } from '@capacitor/device';

/** What the device is called by its maker, such as "Pixel 7". The plugin has its own substitute for a browser. */
@Injectable({ providedIn: 'root' })
export class DeviceModel {
  async name(): Promise<string> {
    return (await Device.getInfo()).model;
  }
}
