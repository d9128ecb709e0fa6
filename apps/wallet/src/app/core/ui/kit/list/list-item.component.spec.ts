import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { expect, it, vi } from 'vitest';
import { Clipboard } from '../../../native/clipboard';
import { ListItemComponent, type ListItemConfig } from './list-item.component';

const copy = vi.fn(() => Promise.resolve());

async function draw(item: ListItemConfig): Promise<HTMLElement> {
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService(),
      { provide: Clipboard, useValue: { copy } },
      { provide: ToasterService, useValue: { show: vi.fn() } },
    ],
  });
  const fixture = TestBed.createComponent(ListItemComponent);
  fixture.componentRef.setInput('item', item);
  await fixture.whenStable();
  return fixture.nativeElement as HTMLElement;
}

it.each<[ListItemConfig['badge'], ListItemConfig['actionIcon'], string]>([
  [{ count: 3, enableBadge: true }, 'link', '3'],
  [{ count: 0, enableBadge: true }, 'link', 'dot'],
  [{ enableBadge: true }, 'copy', 'dot'],
  [{ count: -1, enableBadge: true }, 'link', 'nothing'],
  [{ count: 3, enableBadge: false }, 'link', 'nothing'],
  [{ count: 3, enableBadge: true }, 'none', 'nothing'],
])('the badge %j of a row with the end "%s" shows %s', async (badge, actionIcon, shown) => {
  const row = await draw({ title: 'Events', actionIcon, badge });
  const dot = row.querySelector('.icon-notif') && 'dot';
  expect(row.querySelector('.count')?.textContent ?? dot ?? 'nothing').toBe(shown);
});

it('shows the identicon of an address, and the icon if there is none', async () => {
  const icon = { name: 'icon-nft' } as const;
  const withAddress = await draw({ icon, jazzIcon: { isEnabled: true, data: `0x${'5'.repeat(40)}` } });
  expect(withAddress.querySelector<HTMLElement>('angular-jazzicon')!.style.width).toBe('48px');
  expect(withAddress.querySelector('.icon-nft')).toBeNull();

  TestBed.resetTestingModule();
  const withoutAddress = await draw({ icon, jazzIcon: { isEnabled: true, data: '' } });
  expect(withoutAddress.querySelector('angular-jazzicon')).toBeNull();
  expect(withoutAddress.querySelector('.icon-nft')).not.toBeNull();
});

it('runs its action once for a tap on its text, its end or its copy button, which also copies', async () => {
  const action = vi.fn();
  const row = await draw({ title: 'Address', original: 'abc', actionIcon: 'copy', action });

  row.querySelector<HTMLElement>('button.texts')!.click();
  expect(action).toHaveBeenCalledTimes(1);
  row.querySelector<HTMLElement>('.end')!.click();
  expect(action).toHaveBeenCalledTimes(2);
  row.querySelector<HTMLElement>('app-copy-icon button')!.click();
  expect(action).toHaveBeenCalledTimes(3);
  expect(copy).toHaveBeenCalledExactlyOnceWith('abc');
});

it('takes no tap while it is disabled', async () => {
  const action = vi.fn();
  const row = await draw({ title: 'Address', original: 'abc', actionIcon: 'copy', action, disabled: true });

  row.querySelector<HTMLElement>('button.texts')!.click();
  row.click();
  expect(action).not.toHaveBeenCalled();
  expect(row.querySelector('app-copy-icon')!.hasAttribute('inert')).toBe(true);
});
