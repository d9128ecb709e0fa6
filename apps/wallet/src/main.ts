import { platformBrowser } from '@angular/platform-browser';
import { AppModule } from './app/app.module';
import { ignoreStrayTaps } from './app/shell/ignore-stray-taps';
import { announcePagesToScreenReader } from './app/shell/screen-reader';

announcePagesToScreenReader(document);
ignoreStrayTaps(document);

platformBrowser()
  .bootstrapModule(AppModule)
  .catch((error: unknown) => console.error(error));
