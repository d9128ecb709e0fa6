import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { expect, it } from 'vitest';
import { LabelModalComponent } from './label-modal.component';

const label = { title: 'Recycled', icon: 'https://brand.example/leaf.svg', description: 'Steel' };

it.each([
  [{ label }, 'Steel', 1],
  [{ label, labelOverride: { description: '<b>Leather</b>' }, labelTitle: 'Hide' }, 'Leather', 0],
  [{ label: { description: 'CertificateInfos' } }, 'CertificateInfos', 0],
  [{}, '', 0],
])('with %j it shows "%s"', async (inputs, text, pictures) => {
  TestBed.configureTestingModule({
    providers: [provideTranslateService({ lang: 'en', fallbackLang: 'en' })],
  });
  const modal = TestBed.createComponent(LabelModalComponent);
  for (const [name, value] of Object.entries(inputs)) modal.componentRef.setInput(name, value);
  await modal.whenStable();

  const element = modal.nativeElement as HTMLElement;
  expect(element.querySelector('lib-brand-text')?.textContent ?? '').toBe(text);
  expect(element.querySelectorAll('lib-picture')).toHaveLength(pictures);
});
