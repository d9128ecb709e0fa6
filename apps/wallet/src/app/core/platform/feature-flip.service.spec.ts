import { TestBed } from '@angular/core/testing';
import { Platform } from '@ionic/angular';
import { firstValueFrom } from 'rxjs';
import { beforeEach, describe, expect, it } from 'vitest';
import { unionFeatureFlip, type FeatureFlipEntry } from '../../../config/feature-flips';
import { environment } from '../../../environments/environment';
import { FeatureFlipService } from './feature-flip.service';

const flip = (name: string, activated: boolean, platforms?: string[]): FeatureFlipEntry => ({
  name,
  activated,
  description: name,
  platforms,
});

const stored = (): FeatureFlipEntry[] | null => JSON.parse(localStorage.getItem('featureFlips') ?? 'null');
const store = (...flips: FeatureFlipEntry[]): void => localStorage.setItem('featureFlips', JSON.stringify(flips));

/** The service as it is after a start of the app on an iPhone. */
function start(): FeatureFlipService {
  TestBed.resetTestingModule();
  TestBed.configureTestingModule({
    providers: [{ provide: Platform, useValue: { is: (name: string) => name === 'ios' } }],
  });
  return TestBed.inject(FeatureFlipService);
}

describe('FeatureFlipService', () => {
  beforeEach(() => localStorage.clear());

  it('gives the edition’s flips, the brand’s first', async () => {
    const flips = await firstValueFrom(start().$features());

    expect(flips).toHaveLength(24);
    expect(flips[0]!.name).toBe('demoPassport');
    expect(flips.filter(({ activated }) => activated).map(({ name }) => name)).toEqual([
      'monoBrand',
      'decentralizedMessage',
      'newBackup',
      'googleBackup',
      'callFaucetOnLaunch',
      'walletConnect',
      'walletConnectV2',
      'scanFullScreen',
    ]);
    expect(stored()).toBeNull();
  });

  it('keeps what was switched on the device, and reads a flip that came later as off', async () => {
    const flips = start();
    await Promise.all([flips.switchFeatureFlip('newSettingsPage'), flips.switchFeatureFlip('resell')]);
    expect(stored()).toHaveLength(environment.featureFlips.length);

    const restarted = start();
    expect(await firstValueFrom(restarted.$isFeatureFlipOnce('newSettingsPage'))).toBe(true);
    expect(await firstValueFrom(restarted.$isFeatureFlipOnce('resell'))).toBe(true);

    store(flip('resell', true));
    expect(await firstValueFrom(start().$isFeatureFlipOnce('walletConnect'))).toBe(false);
  });

  it('emits after every switch, but not for an unknown name', async () => {
    const flips = start();
    const seen: boolean[] = [];
    flips.$isFeatureFlip('walletConnectV2').subscribe((on) => seen.push(on));

    await flips.switchFeatureFlip('hubspotContact');
    await flips.switchFeatureFlip('OCR');

    expect(seen).toEqual([true, true]);
  });

  it('turns a flip on only where one of its platforms is, and stores it as it was set', async () => {
    store(flip('here', true, ['android', 'ios']), flip('elsewhere', true, ['android']), flip('other', false));
    const flips = start();

    expect((await firstValueFrom(flips.$features())).map(({ activated }) => activated)).toEqual([true, false, false]);

    await flips.switchFeatureFlip('other');
    expect(stored()!.map(({ activated }) => activated)).toEqual([true, true, true]);
  });

  it('lays an edition’s list over the defaults; of two entries with a name the first wins', () => {
    const union = unionFeatureFlip([flip('a', false), flip('b', false)]);

    expect(union([flip('b', true), flip('b', false)])).toEqual([flip('b', true), flip('a', false)]);
  });
});
