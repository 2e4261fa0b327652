import { ProviderAuthError, type ProviderAuthGateway } from '@qelvo/catalog';
import { createTranslator } from '@qelvo/i18n';
import { expect, it, vi } from 'vitest';
import { authenticateProviderDraft } from './authentication';
import { createProviderDraft, type ProviderDraftMode } from './draft';
import { getProviderAuthErrorMessage } from './errorMessages';

/**
 * Has both a user name and a password in its query, so the draft is first tried as a panel account
 * and not as a playlist.
 */
const address = 'http://panel.example/get.php?username=runa&password=lamp&type=m3u_plus';
/**
 * The spaces around the address show that it is trimmed before it is probed and stored.
 */
const draft = { ...createProviderDraft('url'), name: 'Northlight', url: ` ${address} ` };
const describeError = (error: unknown, mode: ProviderDraftMode = 'url') =>
  getProviderAuthErrorMessage(error, { mode, locale: 'en', t: createTranslator('en') });

/**
 * The login differs for each test, while the playlist probe succeeds unless a test says otherwise.
 */
const createGateway = (login: ProviderAuthGateway['authenticateXtream']) => ({
  authenticateXtream: login,
  probePlaylistUrl: vi.fn(async () => {}),
});

it('keeps the whole address when it leads to a playlist and not to a panel', async () => {
  const gateway = createGateway(async () => {
    // `bad_response` is one of the codes after which the address is tried as a playlist.
    throw new ProviderAuthError('bad_response', 'HTTP error 404', { status: 404 });
  });
  const provider = await authenticateProviderDraft({ draft, gateway });
  expect(provider).toMatchObject({ url: address, isXtream: false, login: '', password: '', xtreamUrl: '' });
  expect(gateway.probePlaylistUrl).toHaveBeenCalledWith(address, 45_000);
});

it('says when an account ran out, and does not try its playlist', async () => {
  // This is noon UTC on 1 January 2010, so the local date is the same in nearly every time zone.
  // An expired account is not a reason to probe, so the error passes straight through.
  const gateway = createGateway(async () => ({ expirationUnix: '1262347200', allowedOutputFormats: [] }));
  const failure = await authenticateProviderDraft({ draft, gateway }).catch((error: unknown) => error);
  expect(describeError(failure)).toBe('Provider expired on 1/1/2010');
  expect(gateway.probePlaylistUrl).not.toHaveBeenCalled();
});

// The mode can change the text for the same code: `bad_response` with status 404 names the file in
// mode "file". Codes without a text for their mode use the general cause, and an unknown error
// ends at the generic text.
it.each<[unknown, ProviderDraftMode, string]>([
  [new ProviderAuthError('network', 'x'), 'url', 'Could not reach the provider server.'],
  [
    new ProviderAuthError('bad_response', 'x', { status: 502 }),
    'url',
    'Could not reach the provider server.',
  ],
  [new ProviderAuthError('bad_response', 'x', { status: 404 }), 'file', 'The selected file is unavailable.'],
  [
    new ProviderAuthError('bad_response', 'x', { status: 401 }),
    'url',
    'The provider did not accept this username and password.',
  ],
  [new ProviderAuthError('too_large', 'x'), 'url', 'The playlist is larger than 128 MB.'],
  [new ProviderAuthError('invalid_url', 'x'), 'xtream', 'Please enter a valid server URL.'],
  [
    new ProviderAuthError('expired', 'x', { expirationDate: 'soon' }),
    'xtream',
    'Provider expired on Unknown',
  ],
  [new DOMException('x', 'QuotaExceededError'), 'url', 'There is not enough free disk space.'],
  [new Error('x'), 'url', 'The provider could not be added right now.'],
])('tells a person about %s in mode %s', (error, mode, text) =>
  expect(describeError(error, mode)).toBe(text),
);
