import { environment } from '../../environments/environment';

/**
 * Keeps scripts that slip in from outside from running: a script of the page can reach the recovery phrase. Call it
 * before anything that others wrote is shown.
 *
 * A `<meta>` and not a header, since older Android web views get Capacitor's bridge as an inline script in the page.
 * Added here and not in index.html, so that the policy is the edition's own and need not allow the inline scripts,
 * which have run by now. Frames, pictures and requests are not restricted: brands have them anywhere.
 */
export function addContentSecurityPolicy(document: Document): void {
  const meta = document.createElement('meta');
  meta.httpEquiv = 'Content-Security-Policy';
  meta.content = [
    ["script-src 'self' 'wasm-unsafe-eval'", ...environment.scriptSources].join(' '),
    "worker-src 'self' blob:", // compressed 3D models are unpacked in such workers
    "object-src 'none'",
    "base-uri 'self'",
    // The apps show no pictures from "http:", but most servers have them at "https:", too. A page from "http:", such as
    // that of `npm start`, would then ask its own server over "https:".
    ...(document.location.protocol === 'http:' ? [] : ['upgrade-insecure-requests']),
  ].join('; ');
  document.head.append(meta);
}
