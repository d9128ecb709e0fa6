import { randomUUID } from 'node:crypto';
import { Service, type ServiceRequest } from '../server.ts';
import { State } from '../state.ts';

const folderType = 'application/vnd.google-apps.folder';
const pageSize = 100;

interface DriveEntry {
  id: string;
  name: string;
  mimeType: string;
  parent: string;
  content: string;
}

/** The scopes for which Google's consent page has a tick box each. */
const visibleScope = 'drive.file';
const hiddenScope = 'drive.appdata';

/** The access token that a sign-in gives, also if the user has ticked only some boxes or none. */
export const accessTokenFor = (ticked: readonly string[]): string => `drive-access:${ticked.join('+')}`;

/** The Google account that the fake sign-in plugin returns. The user has ticked all boxes. */
export const driveAccount = {
  email: 'owner@mail.localhost',
  accessToken: accessTokenFor([visibleScope, hiddenScope]),
};

const refusals = {
  insufficientPermissions: 'Insufficient Permission',
  insufficientScopes: 'The granted scopes do not give access to all of the requested spaces.',
  rateLimitExceeded: 'Rate Limit Exceeded',
  storageQuotaExceeded: "The user's Drive storage quota has been exceeded.",
  userRateLimitExceeded: 'User Rate Limit Exceeded',
};

/** Drive replies 403 to all of these; only the reason tells them apart. */
export function refusal(reason: keyof typeof refusals): Response {
  const message = refusals[reason];
  const details = reason === 'insufficientPermissions' && [{ reason: 'ACCESS_TOKEN_SCOPE_INSUFFICIENT' }];
  const error = { code: 403, message, errors: [{ reason, message }], ...(details && { details }) };
  return Response.json({ error }, { status: 403 });
}

function notFound(id: string): Response {
  const message = `File not found: ${id}.`;
  return Response.json({ error: { code: 404, message, errors: [{ reason: 'notFound', message }] } }, { status: 404 });
}

/** One user's Google Drive: the visible files, and the wallet's hidden app data folder. */
export class Drive extends Service {
  /** The ids of the two root folders. */
  static readonly visible = 'root';
  static readonly hidden = 'appDataFolder';

  /** By id, oldest first. */
  readonly #entries: Map<string, DriveEntry>;

  constructor(state = new State()) {
    super();
    this.#entries = state.map('drive entries');
    this.#onAuthorized('GET', '/drive/v3/files', ({ query }, ticked) => this.#list(query, ticked));
    this.#onAuthorized('POST', '/drive/v3/files/', ({ body }) => {
      const { name, mimeType, parents } = body as { name: string; mimeType: string; parents?: string[] };
      return metadataOf(this.put(name, { mimeType, parent: parents?.[0] }));
    });
    this.#onAuthorized('POST', '/drive/v3/files/:id/copy', ({ params, body }) => {
      const { name, mimeType, content } = this.#entries.get(params['id']!)!;
      const parent = (body as { parents: string[] }).parents[0];
      return metadataOf(this.put(`Copy of ${name}`, { mimeType, content, parent }));
    });
    this.#onAuthorized('GET', '/drive/v3/files/:id', ({ params, query }) => {
      const { content } = this.#entries.get(params['id']!)!;
      return query.get('alt') === 'media' ? new Response(content) : { size: String(Buffer.byteLength(content)) };
    });
    this.#onAuthorized('DELETE', '/drive/v3/files/:id', ({ params }) => {
      this.#delete(params['id']!);
      return new Response(null, { status: 204 });
    });
    this.#onAuthorized('POST', '/upload/drive/v3/files', async ({ body }) => {
      const form = body as FormData;
      const { name, parents } = JSON.parse(await jsonPart(form, 'Metadata')) as { name: string; parents: string[] };
      return metadataOf(this.put(name, { content: await jsonPart(form, 'Media'), parent: parents[0] }));
    });
  }

  /** Adds a file or folder directly, without a request. */
  put(name: string, { mimeType = 'application/json', content = '', parent = Drive.visible } = {}): DriveEntry {
    const file = { id: randomUUID(), name, mimeType, content, parent };
    this.#entries.set(file.id, file);
    return file;
  }

  putFolder(name: string, parent?: string): DriveEntry {
    return this.put(name, { mimeType: folderType, parent });
  }

  /** The files and folders whose name contains `name`. */
  named(name: string): readonly DriveEntry[] {
    return [...this.#entries.values()].filter((file) => file.name.includes(name));
  }

  empty(): void {
    this.#entries.clear();
  }

  override calm(): void {
    super.calm();
    this.empty();
  }

  /** Adds a route that replies 401 without an access token, 403 if the user has ticked no box, and 404 without the file. */
  #onAuthorized(
    method: 'GET' | 'POST' | 'DELETE',
    path: string,
    handler: (request: ServiceRequest, ticked: string[]) => unknown,
  ): void {
    this.on(method, path, (request) => {
      const [, scopes] = /^Bearer drive-access:(.*)$/.exec(request.headers.authorization ?? '') ?? [];
      if (scopes === undefined) {
        return Response.json({ error: { code: 401, message: 'Invalid Credentials' } }, { status: 401 });
      }
      if (!scopes) return refusal('insufficientPermissions');
      const { id } = request.params;
      return id && !this.#entries.has(id) ? notFound(id) : handler(request, scopes.split('+'));
    });
  }

  #list(query: URLSearchParams, ticked: string[]): object {
    const space = query.get('spaces') === Drive.hidden ? Drive.hidden : Drive.visible;
    if (!ticked.includes(space === Drive.hidden ? hiddenScope : visibleScope)) return refusal('insufficientScopes');
    const terms = (query.get('q') ?? '').split(' and ').filter(Boolean);
    const found = [...this.#entries.values()].filter(
      (file) => this.#spaceOf(file) === space && terms.every((term) => matches(file, term)),
    );
    const start = Number(query.get('pageToken') ?? 0);
    const end = start + pageSize;
    return {
      kind: 'drive#fileList',
      incompleteSearch: false,
      files: found.slice(start, end).map(metadataOf),
      ...(end < found.length && { nextPageToken: String(end) }),
    };
  }

  #spaceOf({ parent }: DriveEntry): string {
    const above = this.#entries.get(parent);
    return above ? this.#spaceOf(above) : parent;
  }

  /** Deletes recursively. */
  #delete(id: string): void {
    const children = [...this.#entries.values()].filter(({ parent }) => parent === id);
    this.#entries.delete(id);
    for (const child of children) this.#delete(child.id);
  }
}

const metadataOf = ({ id, name, mimeType }: DriveEntry) => ({ kind: 'drive#file', id, name, mimeType });

async function jsonPart(form: FormData, name: string): Promise<string> {
  const value = form.get(name);
  if (!(value instanceof Blob) || value.type !== 'application/json') throw new Error(`${name} must be JSON`);
  return value.text();
}

/** Evaluates one term of a Drive search query. Supports only the terms that the wallet uses. */
function matches(file: DriveEntry, term: string): boolean {
  if (term === 'trashed=false') return true;
  const [, choice] = /^\((.*)\)$/.exec(term) ?? [];
  if (choice) return choice.split(' or ').some((term) => matches(file, term));
  const [, field, , value] = /^(name|mimeType)(=| contains )'(.*)'$/.exec(term) ?? [];
  if (field === 'name') return term.includes(' contains ') ? file.name.includes(value!) : file.name === value;
  if (field === 'mimeType') return file.mimeType === value;
  const [, parent] = /^'(.*)' in parents$/.exec(term) ?? [];
  if (parent) return file.parent === parent;
  throw new Error(`Invalid value: ${term}`);
}
