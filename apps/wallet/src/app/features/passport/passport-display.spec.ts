import type { CertificateSummary } from '@zerlin/zerlinjs';
import { proseOf } from '@zerlinprivate/wallet-shared-components/display';
import { expect, it } from 'vitest';
import { withoutMedia } from './passport-display';

it.each([
  ['<style>p {}</style><p style="top: 0">A <b>real</b> one<img src=x></p>', '<p>A <b>real</b> one</p>'],
  ['<p style = "top: 0">A <b class="x"style="top: 0">real</b> one</p>', '<p>A <b class="x">real</b> one</p>'],
  ['<img <<!---->!--><b--> src=x ', ''], // reading it twice would join the first tag and the address
])('of %j only the words are shown', (description, shown) => {
  const certificate = { certificateId: 1, content: { data: { description } } } as unknown as CertificateSummary;

  expect(proseOf(withoutMedia(certificate).content?.data?.['description'])).toBe(shown);
});
