import type { Brand } from '@zerlin/sandbox';
import { describe, expect } from 'vitest';
import { journey } from './journey.ts';
import { skipTour, slideToClaim } from './passport.ts';
import { enterPin, openLink, pathOf, see, tap } from './wallet.ts';

describe('A certificate that its brand transfers by itself', () => {
  journey.for<[string, string, (brand: Brand) => object]>([
    ['deferred', 'Corso', ({ deferredClaim }) => ({ customAttributes: [deferredClaim] })],
    ['shared', 'Alba High', ({ sharedClaim }) => ({ externalContents: [sharedClaim] })],
  ])('leads from a %s claim to the real certificate', async ([, product, claim], { openWallet, sandbox }) => {
    const brand = await sandbox.brand('mainnet');
    const { link } = await brand.mint({ content: { ...brand.products.bag, ...claim(brand) } });
    const phone = await openWallet('iphone');
    await skipTour(phone);
    sandbox.transfers.hold();
    await openLink(phone, link);
    await see(phone, product);

    await slideToClaim(phone);
    await see(phone, 'It will appear soon in your wallet');
    await tap(phone, 'Continue');
    await enterPin(phone, '47114711');
    await tap(phone, 'Backup later');
    await see(phone, 'You claimed this NFT and will receive it soon');

    await tap(phone, 'Back');
    await see(phone, 'Claim in progress');
    await tap(phone, product);
    await see(phone, 'You claimed this NFT and will receive it soon');
    expect(pathOf(phone)).toContain('/tab/brand-list/pending/mainnet/');
    expect(await phone.page.getByRole('button', { name: /Authentic|Not verified|History|More actions/ }).count()).toBe(
      0,
    );

    await sandbox.transfers.release();
    await phone.page.waitForURL('**/tab/brand-list/product-detail/mainnet/*');
    await see(phone, 'You are the owner');
    await see(phone, 'Authentic');
  });
});
