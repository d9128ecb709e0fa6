import { HttpClient } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import type { IdentitySummary } from '@zerlin/zerlinjs';
import * as v from 'valibot';
import { environment } from '../../../environments/environment';
import { fetchReply } from '../../core/platform/requests';

const Label = v.looseObject({
  title: v.nullish(v.string(), ''),
  /** Address of the label's picture. */
  icon: v.nullish(v.string(), ''),
  /** A translation key, or a text that may hold links. */
  description: v.nullish(v.string(), ''),
});
export type LabelDescription = v.InferOutput<typeof Label>;

type ExternalContent = NonNullable<NonNullable<IdentitySummary['data']>['externalContents']>[number];

/** The quality labels that a brand carries. */
@Injectable({ providedIn: 'root' })
export class LabelService {
  private readonly http = inject(HttpClient);

  getLabels(identity?: IdentitySummary): ExternalContent[] {
    return identity?.data?.externalContents?.filter(({ type }) => type === 'label') ?? [];
  }

  async getLabelDetail(labelName: string): Promise<LabelDescription> {
    const name = labelName.toLowerCase();
    // The name comes from the brand's document, so guard against path traversal. Browsers strip tabs and line breaks
    // from a URL.
    if (/^\.{0,2}$/.test(name.replace(/[\t\n\r]/g, ''))) throw new Error(`No label has the name "${labelName}"`);
    const segment = name.replace(/[/\\?#%]/g, encodeURIComponent);
    const file = `${environment.zerlinshareUrl}/labels/${segment}/descriptions.json`;
    return fetchReply(Label, this.http.get(file, { cache: 'no-cache' }));
  }
}
