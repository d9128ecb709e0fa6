import { platformBrowser } from '@angular/platform-browser';
import { AppModule } from './app/app.module';
import { addContentSecurityPolicy } from './app/shell/content-security-policy';
import { ignoreStrayTaps } from './app/shell/ignore-stray-taps';
import { announcePagesToScreenReader } from './app/shell/screen-reader';

addContentSecurityPolicy(document);
announcePagesToScreenReader(document);
ignoreStrayTaps(document);
// The code that lets untouched videos rest is loaded with the first video.
addEventListener(
  'play',
  () => void import('./app/shell/rest-videos').then((m) => m.restUntouchedVideos()).catch(() => undefined),
  { capture: true, once: true },
);

platformBrowser()
  .bootstrapModule(AppModule)
  .catch((error: unknown) => console.error(error));
