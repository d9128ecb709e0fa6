import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { expect, it } from 'vitest';
import { ProductInfoComponent } from './product-info.component';

it('shows the sample watch with its nine properties', async () => {
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  const modal = TestBed.createComponent(ProductInfoComponent);
  await modal.whenStable();

  const text = (modal.nativeElement as HTMLElement).textContent;
  expect(text).toContain('Meridian 36');
  expect(text).toContain('Diameter: 36 mm');
  expect(text.match(/: /g)).toHaveLength(9);
});
