// What the first screen needs. The index would pull every component into the first bundle.
export { AuthorDoubt } from './common/author-doubt';
export { DialogRef } from './common/dialog-ref';
export { injectLazily } from './common/inject-lazily';
export type { InputsOf } from './common/inputs-of';
export { Reconnections, lateFailures } from './common/reconnections';
export { LoaderComponent } from './loader/loader.component';
export { Events } from './services/events.service';
export { FilmOpener } from './passport/media/film-opener';
export { escapeHtml } from './pipes/escape-html';
export { isScriptAddress } from './pipes/script-address';
export { Interruptions } from './services/interruptions.service';
export { LoaderService, type LoaderOptions } from './services/loader.service';
export { StyleService, type LibraryTheme, type StyleConfig } from './services/style.service';
export { ToasterService, toastDuration } from './services/toaster.service';
export { TranslationService } from './services/translation.service';
