import { Capacitor } from '@capacitor/core';

/** The page of an iPhone's app, at capacitor://localhost, loses its cookies when the app ends. */
export const keepsCookies = (): boolean => Capacitor.getPlatform() !== 'ios';
