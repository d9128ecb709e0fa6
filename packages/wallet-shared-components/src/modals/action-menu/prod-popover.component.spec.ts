import { TestBed } from '@angular/core/testing';
import { TranslateService, provideTranslateService } from '@ngx-translate/core';
import { expect, it, vi } from 'vitest';
import { ProdPopoverComponent } from './prod-popover.component';

it('lists its entries, also one that is titled like a group of texts, and tells which was tapped', async () => {
  TestBed.configureTestingModule({ providers: [provideTranslateService({ lang: 'en-US' })] });
  TestBed.inject(TranslateService).setTranslation('en-US', { resell: 'Resell', Backup: { title: 'Your backup' } });
  const menu = TestBed.createComponent(ProdPopoverComponent);
  const onClickItem = vi.fn();
  menu.componentRef.setInput('actionMenuItems', [{ title: 'resell' }, { title: 'Backup' }]);
  menu.componentRef.setInput('onClickItem', onClickItem);
  await menu.whenStable();

  const rows = [...(menu.nativeElement as HTMLElement).querySelectorAll('button')];
  expect(rows.map(({ textContent }) => textContent)).toEqual(['Resell', 'Backup']);

  rows[1]!.click();
  expect(onClickItem).toHaveBeenCalledExactlyOnceWith(1);
});
