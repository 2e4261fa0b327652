import { randomUUID } from 'node:crypto';
import { type Answer, json, type LabRequest, notFound, page } from './answer.ts';
import type { Lab } from './index.ts';

type FormType = 'xtream' | 'url';
type Fields = Readonly<Record<string, string>>;

/**
 * Imitates a person who scans the QR code that the app showed last, and fills in the form on the phone. The
 * functions return false when the app has shown no QR code.
 */
export interface Phone {
  /**
   * Sends the phone's form with these fields. Without `fields`, it sends the lab's own account or M3U list.
   */
  fill(fields?: Fields): boolean;
  expire(): boolean;
}

export interface PhoneService extends Phone {
  /** Answers "/api/typed-input/…", which the app calls, and "/phone/SESSION", which the phone opens. */
  answer(request: LabRequest): Promise<Answer>;
}

interface Session {
  readonly formType: FormType;
  status: 'pending' | 'ready' | 'consumed' | 'expired';
  fields?: Fields;
}

const labels: Readonly<Record<FormType, Fields>> = {
  xtream: { name: 'Name', username: 'User name', password: 'Password', xtreamUrl: 'Server address' },
  url: { name: 'Name', url: 'Playlist address' },
};

export function createPhoneService({
  baseUrl,
  panel,
  m3uUrl,
}: Pick<Lab, 'baseUrl' | 'panel' | 'm3uUrl'>): PhoneService {
  const sessions = new Map<string, Session>();
  const own: Readonly<Record<FormType, Fields>> = {
    xtream: { name: 'Northlight', username: panel.username, password: panel.password, xtreamUrl: panel.url },
    url: { name: 'Isles Community List', url: m3uUrl },
  };

  function fill(session: Session | undefined, fields?: Fields): boolean {
    if (session?.status !== 'pending') return false;
    session.fields = fields ?? own[session.formType];
    session.status = 'ready';
    return true;
  }

  function expire(session: Session | undefined): boolean {
    if (session) session.status = 'expired';
    return session !== undefined;
  }

  const latest = () => [...sessions.values()].at(-1);

  async function answerApp({ parts, url, text }: LabRequest): Promise<Answer> {
    const operation = parts[2];
    if (operation === 'status') {
      const session = sessions.get(url.searchParams.get('sessionId') ?? '');
      return session
        ? json({ success: true, status: session.status, formType: session.formType })
        : notFound();
    }
    const body: unknown = JSON.parse(await text());
    if (operation === 'create') {
      const sessionId = randomUUID();
      sessions.set(sessionId, {
        formType: readKey(body, 'formType') === 'xtream' ? 'xtream' : 'url',
        status: 'pending',
      });
      return json({ success: true, sessionId, pairUrl: `${baseUrl}/phone/${sessionId}` });
    }
    const session = sessions.get(readKey(body, 'sessionId'));
    if (operation !== 'consume' || !session) return notFound();
    const { status, formType, fields } = session;
    // The fields are handed over only once. A second request learns only that the session is consumed.
    if (status !== 'ready') return json({ success: false, status });
    session.status = 'consumed';
    return json({ success: true, status, formType, fields });
  }

  return {
    fill: (fields) => fill(latest(), fields),
    expire: () => expire(latest()),
    async answer(request) {
      const { parts, method } = request;
      if (parts[0] === 'api') return answerApp(request);
      if (parts[1] === 'fill') return json({ done: fill(latest()) });
      if (parts[1] === 'expire') return json({ done: expire(latest()) });
      const session = sessions.get(parts[1] ?? '');
      if (!session) return page('Unknown code', '<p>Please scan the code again.</p>', 404);
      if (method !== 'POST') return page('Add a provider', describeForm(session.formType));
      const isSent = fill(session, Object.fromEntries(new URLSearchParams(await request.text())));
      return page(isSent ? 'Sent' : 'Too late', '<p>You can put the phone away.</p>');
    },
  };
}

function describeForm(formType: FormType): string {
  const inputs = Object.entries(labels[formType]).map(
    ([name, label]) => `<label>${label}<input name="${name}" autocapitalize="off" required></label>`,
  );
  return `<form method="post">${inputs.join('')}<button>Send</button></form>`;
}

function readKey(body: unknown, key: string): string {
  return String((body as Record<string, unknown> | null)?.[key] ?? '');
}
