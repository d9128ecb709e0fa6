import { Service } from '../server.ts';

/**
 * Serves a fake captcha script. Its invisible captcha always passes. A tap on its check box asks for pictures, which lie
 * in the page's body, over all that the app shows.
 */
export class CaptchaHost extends Service {
  constructor() {
    super();
    this.on('GET', '/api.js', () => script(true));
  }

  /** Makes the script load but never call its `ready` callback. */
  neverGetReady(): void {
    this.fail('/api.js', () => script(false));
  }
}

const script = (getsReady: boolean): Response =>
  new Response(`(${installCaptcha})(${getsReady})`, { headers: { 'content-type': 'text/javascript' } });

/** Runs in the page. It is serialised to the browser, so it can use nothing else from this file. */
function installCaptcha(getsReady: boolean): void {
  let checkbox: HTMLInputElement;
  let response = '';
  const pictures = document.createElement('div');
  pictures.style.cssText = 'position: fixed; z-index: 2000000000; inset: 0; display: grid; place-content: center';

  function close(): void {
    pictures.remove();
    checkbox.checked = !!response;
  }

  function askForPictures(token: string): void {
    const verify = Object.assign(document.createElement('button'), { textContent: 'Verify' });
    verify.onclick = () => {
      response = token;
      close();
    };
    pictures.replaceChildren('Select all images with boats', verify);
    pictures.onclick = close; // beside them; the app isn't told
    document.body.append(pictures);
  }

  Object.assign(window, {
    grecaptcha: {
      ready: (then: () => void) => getsReady && then(),
      execute: async (siteKey: string, { action }: { action: string }) => `${siteKey}/${action}`,
      render(element: HTMLElement, { sitekey }: { sitekey: string }) {
        if (element.firstChild) throw new Error('reCAPTCHA has already been rendered in this element');
        checkbox = Object.assign(document.createElement('input'), { type: 'checkbox' });
        checkbox.onchange = () => askForPictures(sitekey);
        const label = document.createElement('label');
        label.style.cssText = 'display: flex; align-items: center; width: 304px; height: 78px; background: #f9f9f9';
        label.append(checkbox, 'I am not a robot');
        element.append(label);
        return 0;
      },
      reset() {
        response = '';
        close();
      },
      getResponse: () => response,
    },
  });
}
