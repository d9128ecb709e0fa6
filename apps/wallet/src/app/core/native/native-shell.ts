import { Capacitor } from '@capacitor/core';

/** Whether the native plugins are available. The user agent can't tell: a Chromebook runs the app as a desktop. */
export const isInNativeShell = (): boolean => Capacitor.isNativePlatform();
