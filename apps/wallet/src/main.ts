import { enableProdMode } from '@angular/core';
import { platformBrowser } from '@angular/platform-browser';
import { AppModule } from './app/app.module';
import { steadyTaps } from './app/helpers/steady-taps';
import { tellWhatOpens } from './app/helpers/tell-what-opens';
import { environment } from './environments/environment';

if (environment.production) enableProdMode();
tellWhatOpens(document);
steadyTaps(document);

platformBrowser()
  .bootstrapModule(AppModule)
  .catch((error: unknown) => console.error(error));
