import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { expect, it, vi } from 'vitest';
import { BrowserService } from '../../../platform/browser.service';
import { NavigationService } from '../../../platform/navigation.service';
import { Dialogs } from '../../dialogs';
import { DescriptionComponent } from './description.component';

const modal = vi.fn(() => Promise.resolve());
const openBrowser = vi.fn(() => Promise.resolve());

async function draw(text: string | undefined): Promise<HTMLElement> {
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService(),
      { provide: BrowserService, useValue: { openBrowser } },
      { provide: Dialogs, useValue: { modal } },
      { provide: NavigationService, useValue: {} },
      { provide: ToasterService, useValue: {} },
    ],
  });
  const fixture = TestBed.createComponent(DescriptionComponent);
  fixture.componentRef.setInput('text', text);
  fixture.componentRef.setInput('modalHeader', { title: 'Watch' });
  fixture.componentRef.setInput('propertiesItems', [{ title: 'Serial number' }]);
  await fixture.whenStable();
  return fixture.nativeElement as HTMLElement;
}

const a = (count: number): string => 'a'.repeat(count);

it.each([
  ['nothing', undefined, '', false],
  ['90 characters', a(90), a(90), false],
  ['91 characters', a(91), `${a(90)}...`, true],
  ['a tag that the cut would halve', `${a(80)}<a href="https://brand.example">shop</a>`, `${a(80)}...`, true],
  ['a tag of which the cut would leave "<"', `${a(89)}<b>shop</b>`, `${a(89)}...`, true],
  ['an ampersand that the cut would halve', `${a(88)}&amp;${a(9)}`, `${a(88)}...`, true],
  ['an emoji that the cut would halve', `${a(85)}👩‍👩‍👧${a(9)}`, `${a(85)}...`, true],
  ['a sentence that ends at the cut', `${a(89)}. More`, `${a(89)}...`, true],
  ['signs that are no markup', `${a(86)}R&D <3 you`, `${a(86)}R&D ...`, true],
  ['a script that the cut leaves open', `<script>steal()</script>${a(90)}`, `${a(66)}...`, true],
  ['an image with a script', `<img src=x onerror="steal()">${a(90)}`, `${a(61)}...`, true],
])('shows the beginning of a text: %s', async (_, text, shown, isCut) => {
  const view = await draw(text);

  expect(view.textContent.trim()).toBe(shown);
  expect(!!view.querySelector('.icon-plus')).toBe(isCut);
  expect(!!view.querySelector('button')).toBe(isCut);
  expect(view.querySelector('script, [onerror]')).toBeNull();
});

it('opens the whole text with its rows', async () => {
  (await draw(a(91))).querySelector('button')!.click();

  await vi.waitFor(() => expect(modal).toHaveBeenCalledOnce(), 10_000); // its code is loaded first
  expect(modal).toHaveBeenCalledWith(expect.anything(), {
    cssClass: 'modal--bottom',
    inputs: { title: 'Watch', description: a(91), propertiesItems: [{ title: 'Serial number' }] },
  });
});

it('opens a link of a short text outside the wallet', async () => {
  (await draw('<a href="https://brand.example/shop">Shop</a>')).querySelector('a')!.click();
  expect(openBrowser).toHaveBeenCalledExactlyOnceWith('https://brand.example/shop');
});
