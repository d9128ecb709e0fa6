import { Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';

/** Shows a web page in a web view over the app. */
@Injectable({
  providedIn: 'root',
  useFactory: () => (Capacitor.isNativePlatform() ? new PhoneInAppBrowser() : new NewTab()),
})
export abstract class InAppBrowser {
  abstract open(url: string, closeText: string): Promise<void>;
}

class PhoneInAppBrowser extends InAppBrowser {
  async open(url: string, closeText: string): Promise<void> {
    const { DefaultWebViewOptions, InAppBrowser: plugin, ToolbarPosition } = await import('@capacitor/inappbrowser');
    const options = {
      ...DefaultWebViewOptions, // full screen, with cache and cookies cleared
      showURL: false,
      closeButtonText: closeText,
      toolbarPosition: ToolbarPosition.BOTTOM,
      iOS: { ...DefaultWebViewOptions.iOS, enableViewportScale: true },
    };
    return plugin.openInWebView({ url, options });
  }
}

class NewTab extends InAppBrowser {
  async open(url: string): Promise<void> {
    window.open(url, '_blank', 'noopener');
  }
}
