// What stands around every page, by an entry of its own: the index brings all components along.
export { LoaderComponent } from './loader/loader.component';
export { LoaderService, type LoaderOptions } from './services/loader.service';
export { StyleService, type LibraryTheme, type StyleConfig } from './services/style.service';
export { ToasterService } from './services/toaster.service';
export { TranslationService } from './services/translation.service';
