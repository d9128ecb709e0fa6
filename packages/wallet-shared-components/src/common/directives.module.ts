import { NgModule } from '@angular/core';
import { ImageRatioFullWidthDirective } from './image-ratio-full-width.directive';

@NgModule({ imports: [ImageRatioFullWidthDirective], exports: [ImageRatioFullWidthDirective] })
export class DirectivesModule {}
