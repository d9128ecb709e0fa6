import type { ContentDocument } from '../../models/documents.ts';
import type { Services } from './service.ts';

/** The imprint to write on the chain for an event or a message: computed from `content`, else `contentImprint`. */
export async function resolveContentImprint(
  { utils }: Services<'utils'>,
  { content, contentImprint }: { content?: ContentDocument; contentImprint?: string },
): Promise<string> {
  if (content && contentImprint) {
    console.warn('you should choose between contentImprint parameter and content contentImprint');
  }
  if (!content && !contentImprint) console.warn('you should pass at least on parameter');
  return content ? utils.calculateImprint(content) : contentImprint!;
}
