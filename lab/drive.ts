/*
 * Keeps uploaded files in an array in memory and answers HTTP requests about them. A request
 * passes the token check and the rate limit in answer, then answerSignedIn routes it to add, list
 * or find. Whatever is wrong on the way is thrown as a Refusal, which answer turns into the reply.
 * The array is shared with the caller of createDrive, so the code changes it in place and never
 * replaces it.
 */
import { randomUUID } from 'node:crypto';
import { type Answer, json, type LabRequest, typed } from './answer.ts';

// Imitates the part of Google Drive's API that backups use. It refuses the same requests as Google Drive.

export interface DriveFile {
  readonly id: string;
  readonly name: string;
  readonly mimeType: string;
  readonly parents: readonly string[];
  readonly createdTime: string;
  readonly properties?: Readonly<Record<string, string>>;
  /** Not readonly, so that a test can damage the content. */
  content: string;
}

export const driveAccount = 'runa.b@mail.example';

/**
 * Accepted as a parent although no file in the list has this id, and also the value that "spaces"
 * must have in a listing.
 */
const appFolder = 'appDataFolder';
/** Drive sends a long list of files in pages. These are short, so that the app must ask for the next one. */
const pageSize = 3;

/**
 * Carries a finished reply through the throw. Several refusals share status 403, so only `reason`
 * tells a full Drive from a rate limit.
 */
class Refusal extends Error {
  readonly answer: Answer;

  constructor(code: number, reason: string, message: string) {
    super(message);
    this.answer = json({ error: { code, message, errors: [{ reason, message }] } }, code);
  }
}

const badRequest = (message: string) => new Refusal(400, 'badRequest', message);

/** Returns only the file's fields that are named in `fields`, for example "id,name". */
const pickFields = (file: DriveFile, fields = 'id,name,mimeType') =>
  Object.fromEntries(Object.entries(file).filter(([key]) => fields.split(',').includes(key)));

/**
 * Turns one condition of a query into a test for files. A form that it doesn't know is refused
 * rather than ignored, so a mistyped query can't pass as one that matches everything.
 */
function parseCondition(condition: string): (file: DriveFile) => boolean {
  // Deleted files leave the list at once, so what remains is never in the trash.
  if (condition === 'trashed = false') return () => true;
  const [, parent] = /^'([^']+)' in parents$/.exec(condition) ?? [];
  if (parent) return (file) => file.parents.includes(parent);
  const [, field, operator, value] = /^(name|mimeType) (!?=) '([^']*)'$/.exec(condition) ?? [];
  if (field !== 'name' && field !== 'mimeType') throw badRequest('Invalid query.');
  // For "!=" the right side is false, so the test holds just when the field differs from the
  // value.
  return (file) => (file[field] === value) === (operator === '=');
}

/** Returns the two parts of an upload: its metadata and its content. */
function parseMultipart(contentType: string, body: string): string[] {
  const [, boundary] = /^multipart\/related; boundary=(.+)$/.exec(contentType) ?? [];
  // The body starts with a boundary that has no line break before it. Adding one lets a single
  // separator match every boundary, so a whole body splits into an empty start, two parts and the
  // closing "--".
  const [before, ...parts] = `\r\n${body}`.split(`\r\n--${boundary}`);
  // The "s" flag lets the content span several lines. A part without the expected header yields
  // nothing, which the count of contents below detects.
  const contents = parts.flatMap((part) => /^\r\nContent-Type: [^\r\n]+\r\n\r\n(.*)$/s.exec(part)?.[1] ?? []);
  const isWhole = boundary && before === '' && parts.length === 3 && parts[2] === '--\r\n';
  if (!isWhole || contents.length !== 2) throw badRequest('Malformed multipart body.');
  return contents;
}

/**
 * The type is only asserted, since JSON.parse checks no fields. Empty text is refused too, because
 * it isn't JSON.
 */
function parseMetadata(text: string): Partial<DriveFile> {
  try {
    return JSON.parse(text);
  } catch {
    throw badRequest('The metadata is no JSON.');
  }
}

export function createDrive(isKnownToken: (token: string) => boolean) {
  const files: DriveFile[] = [];

  // Throws instead of returning undefined, so callers can use the result directly.
  function find(id: string): DriveFile {
    const file = files.find((other) => other.id === id);
    if (!file) throw new Refusal(404, 'notFound', `File not found: ${id}.`);
    return file;
  }

  // All checks come before the push, so a refused upload leaves the list as it was.
  function add({ url, faults }: LabRequest, metadata = '', content = ''): Answer {
    const {
      name = 'Untitled',
      mimeType = 'application/json',
      parents = [],
      properties,
    } = parseMetadata(metadata);
    // Metadata without content still gets through on a full Drive, so a folder can be created
    // there.
    if (faults.has('drive-full') && content !== '') {
      throw new Refusal(403, 'storageQuotaExceeded', 'There is no room left on this Drive.');
    }
    if (parents.length !== 1)
      throw new Refusal(403, 'insufficientFilePermissions', 'Not in the app’s folder.');
    // There is exactly one parent by now. Unless it is the app's folder it must be a stored file,
    // or find refuses with 404.
    for (const parent of parents) if (parent !== appFolder) find(parent);
    if (Object.values(properties ?? {}).some((value) => typeof value !== 'string')) {
      throw badRequest('Properties are texts.');
    }
    const createdTime = new Date().toISOString();
    const file = { id: randomUUID(), name, mimeType, parents, createdTime, properties, content };
    files.push(file);
    // The query gives null for a missing parameter, but the default of pickFields applies only to
    // undefined.
    return json(pickFields(file, url.searchParams.get('fields') ?? undefined));
  }

  function list(query: URLSearchParams): Answer {
    const conditions = (query.get('q')?.split(' and ') ?? []).map(parseCondition);
    // Without the right "spaces" the answer is an empty list, not an error.
    const visible = query.get('spaces') === appFolder ? files : [];
    const found = visible.filter((file) => conditions.every((holds) => holds(file)));
    const fields = query.get('fields') ?? '';
    // A missing token is null, which Number turns into 0, the start of the first page.
    const start = Number(query.get('pageToken'));
    const end = start + pageSize;
    // With seven matches the tokens are "3" and "6", and the third page has none. The token is
    // sent only if `fields` asks for it, and the names inside "files(...)" choose what each entry
    // shows.
    return json({
      nextPageToken: end < found.length && fields.includes('nextPageToken') ? String(end) : undefined,
      files: found.slice(start, end).map((file) => pickFields(file, /files\((.*)\)/.exec(fields)?.[1])),
    });
  }

  async function answerSignedIn(request: LabRequest): Promise<Answer> {
    const { method, url, headers } = request;
    const query = url.searchParams;
    // Splits off an id only after "files": "/drive/v3/files/abc" gives the path "/drive/v3/files"
    // and the id "abc". The switch then sees the fixed text "/ID", so one case serves every id.
    const [, path, id = ''] = /^(.*?)(?:(?<=files)\/(.+))?$/.exec(url.pathname) ?? [];
    switch (`${method} ${path}${id && '/ID'}`) {
      case 'GET /drive/v3/about':
        if (!query.has('fields')) throw badRequest('The fields must be named.');
        return json({ user: { emailAddress: driveAccount } });
      case 'GET /drive/v3/files':
        return list(query);
      case 'POST /drive/v3/files':
        if (headers['content-type'] !== 'application/json') throw badRequest('The metadata must be JSON.');
        return add(request, await request.text());
      case 'POST /upload/drive/v3/files':
        if (query.get('uploadType') !== 'multipart') throw badRequest('Unknown kind of upload.');
        return add(request, ...parseMultipart(String(headers['content-type']), await request.text()));
      case 'GET /drive/v3/files/ID':
        return query.get('alt') === 'media'
          ? typed('application/json', find(id).content)
          : json(pickFields(find(id)));
      case 'DELETE /drive/v3/files/ID':
        // find throws for an unknown id, so indexOf can't return -1 here, with which splice would
        // remove the last file.
        files.splice(files.indexOf(find(id)), 1);
        return { status: 204, headers: {}, body: '' };
      default:
        throw new Refusal(404, 'notFound', 'Unknown call.');
    }
  }

  async function answer(request: LabRequest): Promise<Answer> {
    const [, token = ''] = /^Bearer (.+)$/.exec(String(request.headers.authorization)) ?? [];
    try {
      // Comes before the rate limit, so a bad token gets 401 even while that fault is on. A
      // request without a bearer token is checked as an empty one.
      if (!isKnownToken(token)) throw new Refusal(401, 'authError', 'Invalid credentials.');
      if (request.faults.has('rate-limit'))
        throw new Refusal(403, 'userRateLimitExceeded', 'Too many requests.');
      // The await matters: without it a rejected promise would leave this function without passing
      // through the catch.
      return await answerSignedIn(request);
    } catch (error) {
      // Other errors are passed on, so a bug in the lab doesn't look like a refusal by Drive.
      if (error instanceof Refusal) return error.answer;
      throw error;
    }
  }

  return { files, answer };
}
