import { DOCUMENT, Injectable, inject } from '@angular/core';
import { environment } from '../../../../environments/environment';
import { loadScript } from '../../../core/helpers/load-script';

type Form = (typeof environment.hubspotForms)[keyof typeof environment.hubspotForms];

/** The global that the script of the form's host defines. */
interface Embed {
  forms: {
    /** Draws the form in a frame inside its `target`. */
    create(form: Form): void;
  };
}

/** The script that draws the maker's contact form, which an outside CRM hosts. It is loaded on first use. */
@Injectable({ providedIn: 'root' })
export class ContactFormEmbed {
  private readonly document = inject(DOCUMENT);
  private loading?: Promise<Embed>;

  /** Rejects if the script can't be loaded, or is not the one of the form's host. */
  load(): Promise<Embed> {
    return (this.loading ??= this.loadEmbed().catch((error: unknown) => {
      this.loading = undefined; // the next call retries
      throw error;
    }));
  }

  private async loadEmbed(): Promise<Embed> {
    await loadScript(this.document, environment.hubspotScript);
    const { hbspt } = window as { hbspt?: Embed };
    if (!hbspt) throw new Error('The script of the contact form defines no form');
    return hbspt;
  }
}
