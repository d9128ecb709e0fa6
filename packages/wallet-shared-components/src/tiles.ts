// What the lists of the collection and their dialogs need. The index would pull the passport into their bundles.
export { AuthorDoubtComponent } from './common/author-doubt.component';
export { BrandListItemComponent } from './common/brand-list-item.component';
export { BrandTextComponent } from './common/brand-text.component';
export { FadeInDirective } from './common/fade-in.directive';
export { JazziconComponent } from './common/jazzicon.component';
export { LoadingSpinnerComponent } from './common/loading-spinner.component';
export { ColonPipe } from './pipes/colon.pipe';
export { lightHtml, withoutPictures } from './pipes/light-html';
export { ImageProxyPipe, SafeHtmlPipe } from './pipes/pipes';
