import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { describe, expect, it } from 'vitest';
import { BrandListItemComponent } from './brand-list-item.component';

const pictures = [{ type: 'brandHomePicture', url: 'https://brand.example/home.png' }];
const brandIdentity = { address: '0xBrand', data: { name: 'Halden & Roe', pictures } };
const of = (data: object) => [{ content: { data } }];

async function show(inputs: Record<string, unknown>) {
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  const tile = TestBed.createComponent(BrandListItemComponent);
  for (const [name, value] of Object.entries(inputs)) tile.componentRef.setInput(name, value);
  await tile.whenStable();
  const find = (selector: string) => (tile.nativeElement as HTMLElement).querySelector<HTMLElement>(selector);
  return { tile, find };
}

describe('BrandListItemComponent', () => {
  it.each([
    [{ count: 1, certificates: of({ category: 'Digital Asset' }) }, 'BrandList.itemNft'],
    [{ count: 2, certificates: of({ subCategory: 'Digital Asset' }) }, 'BrandList.itemsNfts'],
    [{ count: 1, certificates: of({ category: 'digital asset' }) }, 'BrandList.item'],
    [{ count: 3 }, 'BrandList.items'],
    [{ count: 3, overrideCountWithMsg: 'Refreshing...' }, 'Refreshing...'],
    [{ count: 0 }, undefined],
  ])('labels %j as %s', async (inputs, label) => {
    const { find } = await show({ brandIdentity, ...inputs });
    expect(find('.count')?.textContent).toBe(label);
  });

  it('follows its inputs, and emits the address of the brand that it shows', async () => {
    const { tile, find } = await show({ brandIdentity: { address: '0xOther' } });
    expect(find('strong')!.textContent).toBe('brand_list.brand_missing_name');
    const tapped: string[] = [];
    tile.componentInstance.clickOnBrand.subscribe((address) => tapped.push(address));

    tile.componentRef.setInput('brandIdentity', brandIdentity);
    await tile.whenStable();
    find('button')!.click();

    expect(find('strong')!.textContent).toBe('Halden & Roe');
    expect(tapped).toEqual(['0xBrand']);
  });

  it.each([
    [true, pictures[0]!.url, undefined],
    [false, 'Brand_Collection_Picture', 'CertificateInfos.view.notVerified'],
    [undefined, 'Brand_Collection_Picture', undefined],
  ])('with the approval %s shows the picture %s and the warning %s', async (isApproved, picture, warning) => {
    const { find } = await show({ brandIdentity, isApproved });
    await expect.poll(() => find('.picture')!.getAttribute('src')).toContain(picture);
    expect(find('.warning')?.textContent).toBe(warning);
  });

  it('lets the default picture wait a moment while the approval is not known, and shows the brand’s once it is there', async () => {
    const { tile, find } = await show({ brandIdentity });
    const picture = find('.picture')!;
    const look = async () => {
      await tile.whenStable();
      return [picture.style.opacity, picture.style.transition];
    };
    await expect.poll(() => picture.getAttribute('src')).toContain('Brand_Collection_Picture');
    picture.dispatchEvent(new Event('load'));
    expect(await look()).toEqual(['', 'opacity 0.25s 1.5s']);

    tile.componentRef.setInput('isApproved', true);
    await expect.poll(() => picture.getAttribute('src')).toBe(pictures[0]!.url);
    expect(await look()).toEqual(['0', 'opacity 0.25s']);
    picture.dispatchEvent(new Event('load'));
    expect(await look()).toEqual(['', 'opacity 0.25s']);
  });

  it('shows the default picture when the brand’s own fails to load', async () => {
    const { tile, find } = await show({ brandIdentity, isApproved: true });
    await expect.poll(() => find('.picture')!.getAttribute('src')).toBe(pictures[0]!.url);

    find('.picture')!.dispatchEvent(new Event('error'));
    await tile.whenStable();
    expect(find('.picture')!.getAttribute('src')).toContain('Brand_Collection_Picture');
  });
});
