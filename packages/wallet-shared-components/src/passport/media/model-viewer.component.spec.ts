import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { expect, it, vi } from 'vitest';
import { ModelViewerComponent } from './model-viewer.component';

vi.mock('@google/model-viewer', () => ({}));

it.each([
  ['waits without a model', null, 'lib-loading-spinner'],
  ['says that a model without an address could not be loaded', { asset: {} }, 'lib-media-failure'],
])('the viewer %s', async (_, model, selector) => {
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  const viewer = TestBed.createComponent(ModelViewerComponent);
  viewer.componentRef.setInput('selected3dModel', model);
  await viewer.whenStable();

  const shown = (viewer.nativeElement as HTMLElement).querySelectorAll('lib-loading-spinner, lib-media-failure');
  expect([...shown].map(({ localName }) => localName)).toEqual([selector]);
});
