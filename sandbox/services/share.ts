import { Service } from '../server.ts';

const versions = { version: { required: '1.0.0', recommended: '2.0.0' } };

/** Sites of connected apps that the maker has checked. */
const verifiedSites = [
  { url: 'harbour.localhost', img: '/sandbox/media/square-logo.svg' },
  { url: 'lighthouse.localhost/', img: '/sandbox/media/logo.svg' },
];

const label = (title: string, description: string) => {
  const name = title.toLowerCase();
  return [name, { title, icon: `/sandbox/media/label-${name}.svg`, description }] as const;
};

const labels = new Map([
  label('Repairable', 'The brand keeps <b>spare parts for thirty years</b>, and sells them to any workshop.'),
  label('Recycled', 'At least <b>four fifths of the metal</b> has been used before.'),
]);

/** The maker's static files (versions, allow-lists, labels) and its deep-link service. */
export const shareServer = (): Service =>
  new Service()
    .file('/walletVersion.json', () => ({ ios: versions, android: versions }))
    .file('/proxifier/authorized.json', () => ['issuer.localhost'])
    .file('/public/wallet-connect-verified-website.json', () => verifiedSites)
    .file(
      '/labels/:name/descriptions.json',
      ({ params: { name } }) => labels.get(name!) ?? Response.json('There is no such label', { status: 404 }),
    )
    .on('POST', '/deeplink/:kind', ({ params: { kind }, body }) => {
      const { zerlinLink } = body as { zerlinLink: string };
      // Links to a plain page in place of the app, so that a journey can check the redirect.
      return { url: `/sandbox/share/app?${new URLSearchParams({ kind: kind!, zerlinLink })}` };
    })
    .on(
      'GET',
      '/app',
      ({ query }) =>
        new Response(`<h1>In the app</h1><p>${encodeURI(query.get('zerlinLink') ?? '')}</p>`, {
          headers: { 'content-type': 'text/html; charset=utf-8' },
        }),
    );
