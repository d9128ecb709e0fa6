import { NgModule, type ModuleWithProviders } from '@angular/core';
import { InterceptorAbstractService } from './image-source';
import { ImageProxyPipe, ImageSourcePipe, SafeHtmlPipe, SafePipe } from './pipes';

const pipes = [ImageProxyPipe, ImageSourcePipe, SafeHtmlPipe, SafePipe];

@NgModule({ imports: pipes, exports: pipes })
export class PipeModule {
  /** For a host app that loads external pictures through a proxy. */
  static forRoot(interceptorService: InterceptorAbstractService): ModuleWithProviders<PipeModule> {
    return {
      ngModule: PipeModule,
      providers: [{ provide: InterceptorAbstractService, useValue: interceptorService }],
    };
  }
}
