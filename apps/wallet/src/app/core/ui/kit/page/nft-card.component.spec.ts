import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { expect, it } from 'vitest';
import { NFTCardComponent } from './nft-card.component';

async function draw(inputs: { imageUrl: string; isPending?: boolean }): Promise<HTMLElement> {
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  const fixture = TestBed.createComponent(NFTCardComponent);
  for (const [name, value] of Object.entries({ name: 'Watch', network: 'polygon', ...inputs })) {
    fixture.componentRef.setInput(name, value);
  }
  await fixture.whenStable();
  return fixture.nativeElement as HTMLElement;
}

it('asks for a picture whose name has parentheses, and says that a claim is under way', async () => {
  const card = await draw({ imageUrl: 'https://brand.example/watch (2).png', isPending: true });
  expect(card.querySelector('img')!.getAttribute('src')).toBe('https://brand.example/watch %282%29.png');
  expect(card.textContent).toContain('BrandProductList.pending');
});

it('without a picture shows the name and the chain', async () => {
  const card = await draw({ imageUrl: '' });
  expect(card.querySelector('img')).toBeNull();
  expect(card.querySelector('.icon-polygon')).not.toBeNull();
  expect(card.textContent.trim()).toBe('Watch');
});
