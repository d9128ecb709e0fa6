import type { OutputEmitterRef } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService, TranslateService } from '@ngx-translate/core';
import { of } from 'rxjs';
import { describe, expect, it, vi } from 'vitest';
import { commonPlaceHolder, type CertificateDisplay } from '../display/certificate-display';
import { ProductViewComponent } from './product-view.component';

type Inputs = Partial<Record<keyof ProductViewComponent, unknown>>;

const recordWith = (fields: Partial<CertificateDisplay>) => ({ ...commonPlaceHolder, name: 'Meridian', ...fields });

async function show(fields: Partial<CertificateDisplay> = {}, inputs: Inputs = {}) {
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  const translate = TestBed.inject(TranslateService);
  translate.setTranslation('en', { CertificateInfos: { hostedWallet: 'In your {{brandName}} account' } });
  translate.use('en');
  await TestBed.compileComponents();
  const fixture = TestBed.createComponent(ProductViewComponent);
  const element = fixture.nativeElement as HTMLElement;
  const emitted: unknown[][] = [];
  for (const [name, member] of Object.entries(fixture.componentInstance)) {
    if (name.startsWith('on')) (member as OutputEmitterRef<unknown>).subscribe((value) => emitted.push([name, value]));
  }
  const set = async (changes: Inputs) => {
    for (const [name, value] of Object.entries(changes)) fixture.componentRef.setInput(name, value);
    await fixture.whenStable();
  };
  await set({ certificateDisplay: recordWith(fields), ...inputs });
  return {
    emitted,
    set,
    find: (selector: string) => element.querySelector(selector),
    texts: (selector: string) => [...element.querySelectorAll(selector)].map(({ textContent }) => textContent.trim()),
    async tap(selector: string) {
      for (const target of element.querySelectorAll<HTMLElement>(selector)) target.click();
      await fixture.whenStable();
    },
  };
}

it.each([
  [true, 'img_product_cert', 'authentic'],
  [false, 'img_product_not_cert', 'notVerified'],
])('a certificate whose validity is %s has the mark %s', async (isCertificateValid, picture, text) => {
  const view = await show({ isCertificateValid });
  expect(view.find('lib-product-heading img')?.getAttribute('src')).toBe(`/assets/imgs/${picture}.svg`);
  expect(view.texts('lib-product-heading button')).toEqual([`CertificateInfos.view.${text}`]);
});

it.each([true, false])('a proof of ownership has no mark of authenticity, valid or not', async (isTrue) => {
  const proof = { isTrue, code: 'proof.token.valid' };
  const view = await show({ isCertificateValid: false }, { proofFooter: true, proof });
  expect(view.texts('footer')).toEqual(['CertificateInfos.proof.token.valid']);
  expect(view.find('footer img')?.getAttribute('src')).not.toContain('img_product');
});

it.each([
  [{ isMissing: true, isStolen: false }, ['CertificateInfos.certificateDeclareAsMissing']],
  [{ isMissing: false, isStolen: true }, ['CertificateInfos.certificateDeclareAsStolen']],
  [{ isMissing: true, isStolen: true }, ['CertificateInfos.certificateDeclareAsStolen']],
  [{ isMissing: false, isStolen: false }, []],
])('with %j warns of %j', async (flags, warnings) => {
  expect((await show({}, flags)).texts('[role=alert]')).toEqual(warnings);
});

it('reports a tap on each button and label with its value', async () => {
  const view = await show(
    {
      transparency: { url: 'made-of.json' },
      transparencyItems: [{}],
      otherMedias: ['first.png', 'second.png'].map((url) => ({ type: 'shareOverlay', url })),
      pgeneve: '1',
      swissmade: '2',
    },
    { labels: [{ title: 'Repairable', icon: 'label.svg' }] },
  );
  await view.tap('.buttons button, .labels button');
  expect(view.emitted).toEqual([
    ['onClickHistory', undefined],
    ['onClickTransaprency', 'made-of.json'],
    ['onClickTransparencyItems', undefined],
    ['onClickShareBtn', 'first.png'],
    ['onClickLabelModal', 'Repairable'],
    ['onClickPGeneve', undefined],
    ['onClickSwissMade', undefined],
  ]);
});

it('draws a record that has no serial numbers', async () => {
  const view = await show({ serialNumber: undefined });
  expect([view.texts('h1'), view.texts('dd')]).toEqual([['Meridian'], []]);
});

it.each([
  [true, ['3', '2']],
  [false, []],
])('shows the counts of messages and pending events to the owner only (%s)', async (isOwner, counts) => {
  const view = await show({ isOwner }, { displayNavBar: true, unreadNotification: of(3), pendingEventsLength: 2 });
  expect(view.texts('lib-owner-bar span, .count')).toEqual(counts);
});

it.each([
  [true, 'button', [['onBrandClick', undefined]]],
  [false, '[role=img]', []],
])('names the brand, by a button only if it has a page (%s)', async (hasBrandPage, selector, emitted) => {
  const view = await show({ brandName: 'Halden & Roe' }, { hasBrandPage });
  expect(view.find('lib-brand-band [aria-label]')?.matches(selector)).toBe(true);
  expect(view.find('lib-brand-band [aria-label]')?.getAttribute('aria-label')).toBe('Halden & Roe');
  await view.tap('lib-brand-band [aria-label]');
  expect(view.emitted).toEqual(emitted);
});

it('lists neither the links of the action menu nor script addresses', async () => {
  const care = { type: 'website', title: 'Care', url: 'https://brand.example/care' };
  const links = [{ ...care, type: 'resellLink' }, care, { ...care, url: ' JavaScript:steal()' }];
  const view = await show({ links });
  await view.tap('lib-link-list button');
  expect(view.emitted).toEqual([['onLinkClick', care]]);
});

it('names a link without a title by the beginning of its address, and opens all of it', async () => {
  const link = { type: 'website', url: `https://brand.example/${'a'.repeat(9000)}` };
  const view = await show({ links: [link] });
  expect(view.texts('lib-link-list button')).toEqual([link.url.slice(0, 1000)]);
  await view.tap('lib-link-list button');
  expect(view.emitted).toEqual([['onLinkClick', link]]);
});

it('frames only the address that it computed from the video id', async () => {
  const forged = { mediaType: 'youtube', url: 'https://youtu.be/a1B2c3D4e5F', embedURL: 'https://forger.example' };
  const view = await show({ pictures: ['a.png'], medias: [forged, { ...forged, url: 'no id' }] });
  await view.tap('lib-thumbnails button');
  expect(view.find('iframe')?.getAttribute('src')).toBe('https://www.youtube.com/embed/a1B2c3D4e5F');
});

it('offers the AR asset over the first picture only', async () => {
  const view = await show({ pictures: ['a.png', 'b.png'], medias: [{ type: 'ARPrimaryAsset', url: 'watch.usdz' }] });
  await view.tap('.ar');
  expect(view.emitted).toEqual([['onLinkClick', { type: 'system', url: 'watch.usdz', title: '' }]]);
  await view.tap('lib-thumbnails button:last-of-type');
  expect(view.find('.ar')).toBeNull();
});

it.each([
  ['stays', ['new.png', 'a.png', 'b.png'], 'true,b.png'],
  ['gives way to the first one if it is gone', ['new.png', 'a.png'], 'true,new.png'],
])('the picture that the user has selected %s when the certificate is read again', async (_what, pictures, shown) => {
  const view = await show({ pictures: ['a.png', 'b.png'] });
  await view.tap('lib-thumbnails button:last-of-type');

  await view.set({ certificateDisplay: recordWith({ pictures }) });

  const selected = view.find('lib-thumbnails [aria-pressed=true]');
  const picture = (element: Element | null) => element?.querySelector('img')?.getAttribute('src');
  expect([!!selected, picture(view.find('lib-media-viewer'))].join()).toContain(shown);
  expect(picture(selected)).toBe(picture(view.find('lib-media-viewer')));
});

it('keeps the passport when the record is taken away, and shows the strip of a record that comes late', async () => {
  const view = await show({}, { certificateDisplay: undefined });
  await view.set({ certificateDisplay: recordWith({ pictures: ['a.png', 'b.png'] }) });
  await view.set({ certificateDisplay: undefined });
  expect(view.texts('h1')).toEqual(['Meridian']);
  expect(view.find('lib-thumbnails')).not.toBeNull();
});

it.each([
  ['that only a placeholder had hidden comes', { inError: true }, true],
  ['of a product with a single picture stays hidden', { inError: false, pictures: ['a.png'] }, false],
])('with more pictures, the strip %s', async (_what, first, isShown) => {
  const view = await show(first);
  expect(view.find('lib-thumbnails')).toBeNull();
  await view.set({ certificateDisplay: recordWith({ inError: false, pictures: ['a.png', 'b.png'] }) });
  expect(!!view.find('lib-thumbnails')).toBe(isShown);
});

it('asks for the proof modal each time that `showProof` turns true', async () => {
  const view = await show({}, { showProof: true });
  await view.set({ isMissing: true });
  expect(view.emitted).toHaveLength(1);
  await view.set({ showProof: false });
  await view.set({ showProof: true });
  expect(view.emitted.map(([name]) => name)).toEqual(['onShowProofModal', 'onShowProofModal']);
});

describe('The description', () => {
  it.each([
    [100, false],
    [101, true],
  ])('of %i characters starts collapsed: %s, and a tap inverts that', async (length, collapsed) => {
    const view = await show({ description: 'x'.repeat(length) });
    expect(!!view.find('.collapsed')).toBe(collapsed);
    await view.tap('lib-description');
    expect(!!view.find('.collapsed')).toBe(!collapsed);
  });

  it('of 300 kB is laid out only once it is opened', async () => {
    const description = 'x'.repeat(300_000);
    const view = await show({ description });
    const shownLength = () => view.find('lib-brand-text')!.textContent.length;
    expect(shownLength()).toBeLessThan(10_000);
    await view.tap('lib-description');
    expect(shownLength()).toBe(description.length);
  });

  it('reports the links of each new text once, without collapsing', async () => {
    const view = await show({ description: '<a href="https://brand.example/old">Old</a>' });
    const description = '<a href="https://brand.example/new"><b>New</b></a> <a href="#"><b>Top</b></a>';
    await view.set({ certificateDisplay: recordWith({ description }) });
    await view.tap('lib-description b');
    expect(view.emitted).toEqual([['onLinkClick', { type: 'external', url: 'https://brand.example/new' }]]);
    expect(view.find('.collapsed')).toBeNull();
  });

  it.each(['CertificateInfos', 'constructor'])('"%s" is shown as it is', async (description) => {
    expect((await show({ description })).texts('lib-description')).toEqual([description]);
  });
});

describe('The footer', () => {
  const identity = { data: { name: 'Orvel', externalContents: [null, { type: 'hostedWallet' }] } };

  it.each<[Partial<CertificateDisplay>, Inputs, string]>([
    [{ isOwner: true }, { identity }, 'CertificateInfos.AlreadyOwner'],
    [{ isCertificateValid: true }, { identity }, 'In your Orvel account'],
    [{}, { identity }, 'CertificateInfos.CannotGetOwnership'],
    [{}, { identity: {} }, 'CertificateInfos.CannotGetOwnership'],
    [{ isCertificateValid: true }, { identity, isCodeReplaced: true }, 'CertificateInfos.codeReplaced'],
    [{ isOwner: true }, { isClaimedPendingCertificate: true }, 'CertificateInfos.AlreadyClaimed'],
    [{}, { isClaimUnconfirmed: true }, 'CertificateInfos.claimUnconfirmed'],
    [{}, { ownershipCheck: 'running' }, 'CertificateInfos.checkingOwnership'],
    [{}, { ownershipCheck: 'failed' }, 'CertificateInfos.ownershipNotChecked Generic.tryAgain'],
  ])('tells the ownership status (%#)', async (fields, inputs, text) => {
    expect((await show(fields, { requestableFooter: true, ...inputs })).texts('footer')).toEqual([text]);
  });

  it.each([
    [new Date(2024, 4, 17, 14, 30).getTime(), ['CertificateInfos.created: May 17, 2024 2:30 PM']],
    [0, []],
    [undefined, []],
  ])('dates a proof of the time %s', async (timestamp, lines) => {
    const view = await show({}, { proofFooter: true, proof: { isTrue: false, code: 'proof.token.tooold', timestamp } });
    await vi.waitFor(() => expect(view.texts('footer b')).toEqual(['CertificateInfos.proof.token.tooold']));
    expect(view.texts('footer small')).toEqual(lines);
  });

  it.each([
    [true, ['Claim', 'Other wallet']],
    ['true', ['Claim']],
  ])('offers the address form for exactly true (%j)', async (allowClaimWithAddress, buttons) => {
    const view = await show({}, { CTAButtonLabel: 'Claim', linkButtonLabel: 'Other wallet', allowClaimWithAddress });
    await vi.waitFor(() => expect(view.texts('footer ion-button')).toEqual(buttons));
  });
});
