import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Network } from '@zerlin/deployment';
import QRCode from 'qrcode';
import { sampleCaptions, type Sample } from '../brand/samples.ts';
import type { SampleShelf } from '../sample-shelf.ts';
import { Service } from '../server.ts';
import type { IssuerServer } from '../services/issuer.ts';

/** A new wallet shows this network's chain type. */
const network: Network = 'mainnet';

const { genuine, doubtful } = sampleCaptions;

/** The sample without a picture of its own inherits that of the watch. */
const inheritedPicture = '/sandbox/media/watch.svg';

interface Product {
  name?: string;
  medias?: { mediaType?: string; url: string }[];
  picture?: string;
}

/** The page that `npm start` points to. Its links are paths, so open it through the wallet's server. */
export function samplesPage(shelf: SampleShelf, issuer: IssuerServer): Service {
  async function card(name: Sample, caption: string): Promise<string> {
    const { id, passphrase, link } = await shelf.get(network, name);
    const product = issuer.kept(network, 'certificate', { certificateId: id }) as Product;
    const picture = product.medias?.find(({ mediaType }) => mediaType === 'picture')?.url ?? product.picture;
    const passport = `/tab/brand-list/product-detail/${network}/${id}/${passphrase}/requestOwnership`;
    const code = await QRCode.toDataURL(link, { margin: 2, scale: 6 });
    const claimed = `<form method="post" action="/sandbox/samples/${name}">
      Claimed. <button>Make a new one</button></form>`;
    return `<li id="${name}">
      <img class="product" src="${escape(picture ?? inheritedPicture)}" alt="">
      <img class="code" src="${code}" alt="QR code of certificate ${id}">
      <h3>${escape(product.name ?? name)}</h3>
      <p>${caption}</p>
      ${(await shelf.isClaimed(network, name)) ? claimed : ''}
      <a href="${passport}" target="wallet">Open in the wallet</a>
    </li>`;
  }

  async function cards(captions: Record<string, string>): Promise<string> {
    const all = Object.entries(captions).map(([name, caption]) => card(name as Sample, caption));
    return (await Promise.all(all)).join('');
  }

  return new Service()
    .on('GET', '/', async () => {
      const [page, genuineCards, doubtfulCards] = await Promise.all([
        read('page.html'),
        cards(genuine),
        cards(doubtful),
      ]);
      const html = page
        .replace('<!-- genuine -->', () => genuineCards)
        .replace('<!-- doubtful -->', () => doubtfulCards);
      return new Response(html, { headers: { 'content-type': 'text/html; charset=utf-8' } });
    })
    .on(
      'GET',
      '/page.css',
      async () => new Response(await read('page.css'), { headers: { 'content-type': 'text/css' } }),
    )
    .on('POST', '/:name', async ({ params }) => {
      const name = params['name'] as Sample;
      if (!Object.hasOwn({ ...genuine, ...doubtful }, name)) return new Response(null, { status: 404 });
      await shelf.replaceIfClaimed(network, name);
      return new Response(null, { status: 303, headers: { location: `/sandbox/samples/#${name}` } });
    });
}

const read = (file: string): Promise<string> => readFile(join(import.meta.dirname, file), 'utf8');

const escape = (text: string): string => text.replace(/[&<>"]/g, (character) => `&#${character.charCodeAt(0)};`);
