import { randomUUID } from 'node:crypto';
import { type Answer, json, type LabRequest, notFound, page } from './answer.ts';
import { driveAccount } from './drive.ts';

// Imitates the web service through which a person signs in to Google Drive. Tokens and codes begin with
// "lab-secret", so a test can look for them in a log.

interface Pairing {
  status: 'pending' | 'completed' | 'denied';
  readonly accessToken: string;
}

const createSecret = () => `lab-secret-${randomUUID()}`;

const signInForm = `<p>Let Qelvo keep backups on the Drive of ${driveAccount}?</p>
<form method="post"><button name="answer" value="allow">Allow</button><button name="answer" value="deny">Deny</button></form>`;

export function createPairingService(baseUrl: string) {
  const pairings = new Map<string, Pairing>();

  /** Answers "/api/drive/pairing/…", which the app calls. */
  function answerApp({ method, parts, url, faults }: LabRequest): Answer {
    if (method === 'POST' && parts[3] === 'create') {
      const pairingId = createSecret();
      pairings.set(pairingId, { status: 'pending', accessToken: createSecret() });
      return json({ pairingId, code: createSecret(), pairUrl: `${baseUrl}/sign-in/${pairingId}` });
    }
    const pairing = pairings.get(url.searchParams.get('pairingId') ?? '');
    if (parts[3] !== 'status' || !pairing) return notFound();
    if (pairing.status !== 'completed') return json({ status: pairing.status });
    return json({
      ...pairing,
      refreshToken: createSecret(),
      expiresIn: faults.number('short-token', 5) ?? 3600,
    });
  }

  /** Answers "/sign-in/PAIRING", which the person opens in a browser. */
  async function answerBrowser({ method, parts, text }: LabRequest): Promise<Answer> {
    const pairing = pairings.get(parts[1] ?? '');
    if (pairing?.status !== 'pending') return page('Too late', '<p>Please begin again in Qelvo.</p>', 404);
    if (method !== 'POST') return page('Sign in', signInForm);
    pairing.status = new URLSearchParams(await text()).get('answer') === 'allow' ? 'completed' : 'denied';
    return page('Done', '<p>You can go back to Qelvo.</p>');
  }

  return {
    answerApp,
    answerBrowser,
    isKnownToken: (token: string) =>
      [...pairings.values()].some(
        ({ status, accessToken }) => status === 'completed' && accessToken === token,
      ),
  };
}

/** Presses "Allow" or "Deny" on the sign-in page, as a person would. */
export async function answerSignInPage(pairUrl: string, answer: 'allow' | 'deny' = 'allow'): Promise<void> {
  const response = await fetch(pairUrl, { method: 'POST', body: new URLSearchParams({ answer }) });
  if (!response.ok) throw new Error(`The sign-in page answered ${response.status}.`);
}
