import type { FeatureFlipEntry } from '../../../config/feature-flips';

/** Which page the scan tab has with these flips: its path under `/tab`. */
export function scanTabOf(flips: readonly Pick<FeatureFlipEntry, 'name' | 'activated'>[]) {
  const isOn = (name: string): boolean => flips.some((flip) => flip.name === name && flip.activated);
  if (isOn('zozid')) return 'scan-zozid';
  return isOn('scanFullScreen') ? 'scan-full-page' : 'scan';
}
