import { Service } from '../server.ts';

/** The CRM that hosts the maker's contact form: the script that draws the form, and the tickets that it sends. */
export class ContactFormHost extends Service {
  constructor() {
    super();
    this.on('GET', '/embed.js', script);
    this.on('POST', '/tickets', () => ({ received: true }));
  }

  /** The fields of each ticket that was sent, oldest first. */
  get tickets(): Record<string, string>[] {
    return this.asked('/tickets').map(({ body }) => body as Record<string, string>);
  }
}

const script = (): Response => new Response(`(${installForms})()`, { headers: { 'content-type': 'text/javascript' } });

interface FormOptions {
  target: string;
  portalId: string;
  formId: string;
  locale?: string;
}

/** Runs in the page. It is serialised to the browser, so it can use nothing else from this file but types. */
function installForms(): void {
  const service = (document.currentScript as HTMLScriptElement).src.replace(/\/[^/]*$/, '');
  const hidden = ['wallet_address', 'app_usefd', 'appversioncode', 'appbuildnmbr', 'smartphone_model'];
  let forms = 0;

  function create({ target, portalId, formId, locale }: FormOptions): void {
    const frame = Object.assign(document.createElement('iframe'), { id: `hs-form-iframe-${forms++}`, title: 'Form' });
    frame.style.cssText = 'width: 100%; height: 300px; border: 0';
    document.querySelector(target)!.append(frame);
    const tell = (eventName: string): void =>
      window.postMessage({ type: 'hsFormCallback', eventName, id: formId }, '*');

    const page = frame.contentDocument!;
    page.documentElement.lang = locale ?? 'en';
    page.title = 'Form';
    page.body.innerHTML = `<form>
      ${hidden.map((name) => `<input type="hidden" name="TICKET.${name}">`).join('')}
      <label>${locale === 'fr' ? 'Votre message' : 'Your message'}<br><textarea name="message"></textarea></label><br>
      <button>${locale === 'fr' ? 'Envoyer' : 'Send'}</button>
    </form>`;
    const form = page.querySelector('form')!;
    form.onsubmit = (event) => {
      event.preventDefault();
      const body = JSON.stringify({ portalId, formId, ...Object.fromEntries(new FormData(form)) });
      void fetch(`${service}/tickets`, { method: 'POST', body }).then(() => tell('onFormSubmitted'));
    };
    tell('onFormReady');
  }
  Object.assign(window, { hbspt: { forms: { create } } });
}
