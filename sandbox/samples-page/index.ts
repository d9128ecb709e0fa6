import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Network } from '@zerlin/deployment';
import QRCode from 'qrcode';
import type { Brand, Certificate } from '../brand/brand.ts';
import { sampleCaptions, type Sample } from '../brand/samples.ts';
import type { SampleShelf } from '../sample-shelf.ts';
import { Service } from '../server.ts';
import type { BadgeService } from '../services/badges.ts';
import type { IssuerServer } from '../services/issuer.ts';

/** A new wallet shows this network's chain type. */
const network: Network = 'mainnet';

const { genuine, doubtful } = sampleCaptions;

/** The sample without a picture of its own inherits that of the watch. */
const inheritedPicture = '/sandbox/media/watch.svg';

/** What the visitor can do in the brand's name for a claimed certificate. */
const brandActions: Record<string, { label: string; run(brand: Brand, certificate: Certificate): Promise<unknown> }> = {
  message: { label: 'Send a message', run: (brand, certificate) => brand.send(certificate) },
  event: { label: 'Add an event', run: (brand, certificate) => brand.event(certificate) },
};

/** What the card says after an action. */
const outcomes: Record<string, string> = {
  message: 'Sent: it arrives in the wallet in a few seconds, under Notif.',
  event: 'Added: answer it in the wallet, in the certificate’s history.',
  refused: 'Refused by the chain: the owner may have blocked this brand in the wallet.',
};

interface Product {
  name?: string;
  medias?: { mediaType?: string; url: string }[];
  picture?: string;
  externalContents?: { type?: string; url: string }[];
}

/** The page that `npm start` points to. Its links are paths, so open it through the wallet's server. */
export function samplesPage(
  shelf: SampleShelf,
  issuer: IssuerServer,
  badges: BadgeService,
  issuerOf: (network: Network, certificate: Certificate) => Promise<Brand>,
  webPort?: number,
): Service {
  /** `outcome` is that of the visitor's last action, if it was for this sample. */
  async function card(name: Sample, caption: string, outcome = ''): Promise<string> {
    const { id, passphrase, link } = await shelf.get(network, name);
    const product = issuer.kept(network, 'certificate', { certificateId: id }) as Product;
    const picture = product.medias?.find(({ mediaType }) => mediaType === 'picture')?.url ?? product.picture;
    const redirect = product.externalContents?.find(({ type }) => type === 'authRedirectTo');
    const page = redirect
      ? new URL(redirect.url).pathname.replace('/pending/', `/pending/${network}/`)
      : `/tab/brand-list/product-detail/${network}/${id}/${passphrase}/requestOwnership`;
    const code = await codeOf(link);
    const buttons = Object.entries(brandActions).map(
      ([action, { label }]) => `<button formaction="/sandbox/samples/${name}/${action}">${label}</button>`,
    );
    const claimed = `<form method="post" action="/sandbox/samples/${name}">
      <p><b>Claimed.</b> Now play its brand:</p>
      ${buttons.join('')}
      <p role="status">${outcomes[outcome] ?? ''}</p>
      <button class="plain">Make a new one to claim</button>
    </form>`;
    return `<li id="${name}">
      <img class="product" src="${escape(picture ?? inheritedPicture)}" alt="">
      <img class="code" src="${code}" alt="QR code of certificate ${id}">
      <h3>${escape(product.name ?? name)}</h3>
      <p>${caption}</p>
      ${(await shelf.isClaimed(network, name)) ? claimed : ''}
      <a href="${page}" target="wallet">Open in the wallet</a>
      ${webPort ? `<a class="plain" href="${escape(webPageOf(link, webPort))}" target="web">Open as a web page</a>` : ''}
    </li>`;
  }

  async function badgeCard(): Promise<string> {
    const { hash, link, event } = badges.unusedLink();
    return `<li id="badge">
      <img class="product" src="${escape(event.image_url)}" alt="">
      <img class="code" src="${await codeOf(link)}" alt="QR code of a badge">
      <h3>${escape(event.name)}</h3>
      <p>A badge of an event. Each wallet gets one</p>
      <a href="/tab/brand-list/poap-detail/qr-hash/${hash}" target="wallet">Open in the wallet</a>
    </li>`;
  }

  async function cards(captions: Record<string, string>, query: URLSearchParams): Promise<string> {
    const all = Object.entries(captions).map(([name, caption]) => card(name as Sample, caption, query.get(name) ?? ''));
    return (await Promise.all(all)).join('');
  }

  return new Service()
    .on('GET', '/', async ({ query }) => {
      const [page, genuineCards, badge, doubtfulCards] = await Promise.all([
        read('page.html'),
        cards(genuine, query),
        badgeCard(),
        cards(doubtful, query),
      ]);
      const html = page
        .replace('<!-- genuine -->', () => genuineCards + badge)
        .replace('<!-- doubtful -->', () => doubtfulCards);
      return new Response(html, { headers: { 'content-type': 'text/html; charset=utf-8' } });
    })
    .on(
      'GET',
      '/page.css',
      async () => new Response(await read('page.css'), { headers: { 'content-type': 'text/css' } }),
    )
    .on('POST', '/:name', async ({ params }) => {
      const name = params['name']!;
      if (!isSample(name)) return notFound();
      await shelf.replaceIfClaimed(network, name);
      return seeOther(`#${name}`);
    })
    .on('POST', '/:name/:action', async ({ params }) => {
      const { name, action } = params as { name: string; action: string };
      if (!isSample(name) || !Object.hasOwn(brandActions, action)) return notFound();
      const certificate = await shelf.get(network, name);
      const brand = await issuerOf(network, certificate);
      const outcome = await brandActions[action]!.run(brand, certificate).then(
        () => action,
        () => 'refused',
      );
      return seeOther(`?${name}=${outcome}#${name}`);
    });
}

const codeOf = (link: string): Promise<string> => QRCode.toDataURL(link, { margin: 2, scale: 6 });

/** What the camera of a phone without the app opens. */
const webPageOf = (link: string, port: number): string =>
  Object.assign(new URL(link), { protocol: 'http:', port: String(port) }).href;

const isSample = (name: string): name is Sample => Object.hasOwn({ ...genuine, ...doubtful }, name);

const notFound = (): Response => new Response(null, { status: 404 });
const seeOther = (place: string): Response =>
  new Response(null, { status: 303, headers: { location: `/sandbox/samples/${place}` } });

const read = (file: string): Promise<string> => readFile(join(import.meta.dirname, file), 'utf8');

const escape = (text: string): string => text.replace(/[&<>"]/g, (character) => `&#${character.charCodeAt(0)};`);
