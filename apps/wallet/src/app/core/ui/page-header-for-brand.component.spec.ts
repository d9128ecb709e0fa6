import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { expect, it } from 'vitest';
import { PageHeaderForBrandComponent } from './page-header-for-brand.component';

it('has separate outputs for the brand’s name and the back button', async () => {
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  const header = TestBed.createComponent(PageHeaderForBrandComponent);
  const taps: string[] = [];
  header.componentRef.setInput('title', 'Norelle');
  header.componentInstance.backClick.subscribe(() => taps.push('back'));
  header.componentInstance.titleClick.subscribe(() => taps.push('name'));
  await header.whenStable();
  const view = header.nativeElement as HTMLElement;

  const name = view.querySelector<HTMLElement>('h1 button')!;
  expect(name.textContent).toBe('Norelle');
  name.click();
  view.querySelector('ion-button')!.click();

  expect(taps).toEqual(['name', 'back']);
});
