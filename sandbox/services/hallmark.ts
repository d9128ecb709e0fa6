import { Service } from '../server.ts';

const page = (title: string, text: string): Response =>
  new Response(`<!doctype html><title>${title}</title><h1>${title}</h1><p>${text}</p>`, {
    headers: { 'content-type': 'text/html; charset=utf-8' },
  });

/** The public site of the authority that hallmarks watches. A watch's code is the whole query of its lookup. */
export const hallmarkAuthority = (): Service =>
  new Service()
    .on('GET', '/en', () => page('The hallmark', 'What it takes to earn it.'))
    .on('GET', '/secure', ({ query }) => {
      const [code = ''] = query.keys();
      return /^\d+$/.test(code)
        ? page('Genuine', `The watch with the code ${code} bears the hallmark.`)
        : page('Unknown code', 'No watch has this code.');
    });
