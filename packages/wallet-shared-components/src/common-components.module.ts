import { NgModule } from '@angular/core';
import { CustomThemeWrapperComponent } from './common/custom-theme-wrapper.component';
import { LoaderComponent } from './loader/loader.component';

const components = [LoaderComponent, CustomThemeWrapperComponent];

/** The small components that pages and the passport place in their templates. */
@NgModule({ imports: components, exports: components })
export class CommonComponentsModule {}
