import { Capacitor } from '@capacitor/core';

/** Whether the phone's plugins are there. The browser's name doesn't tell: a Chromebook runs the app as a desktop. */
export const isInNativeShell = (): boolean => Capacitor.isNativePlatform();
