import type { ManagedM3uSource } from '@qelvo/bridge';
import { parseDesktopManagedM3uSourceUrl } from '@qelvo/bridge/managedM3u';
import { parseHttpUrl } from '@qelvo/common';
import type { Provider } from '@qelvo/library';

/**
 * "url" is the URL of an M3U list, "xtream" an account of an Xtream panel, "file" an M3U file on this computer.
 */
export type ProviderDraftMode = 'url' | 'xtream' | 'file';

/** The contents of the form that adds a provider, exactly as typed. */
export interface ProviderDraft {
  readonly mode: ProviderDraftMode;
  readonly name: string;
  readonly url: string;
  readonly xtreamUrl: string;
  readonly username: string;
  readonly password: string;
  readonly fileSource: ManagedM3uSource | null;
}

export const createProviderDraft = (mode: ProviderDraftMode): ProviderDraft => ({
  mode,
  name: '',
  url: '',
  xtreamUrl: '',
  username: '',
  password: '',
  fileSource: null,
});

export const createFileDraft = (source: ManagedM3uSource): ProviderDraft => ({
  ...createProviderDraft('file'),
  name: source.displayName.replace(/\.m3u8?$/i, '').trim(),
  url: source.providerUrl,
  fileSource: source,
});

const normalizeProviderName = (name: string) => name.trim();

const isValidHttpUrl = (text: string) => parseHttpUrl(text) !== null;

function hasProviderNameConflict(name: string, providers: readonly Provider[]) {
  const toKey = (text: string) => normalizeProviderName(text).toLowerCase();
  const key = toKey(name);
  return key !== '' && providers.some((provider) => toKey(provider.name) === key);
}

/**
 * Returns the Xtream account that an M3U list's URL contains, or null. Most Xtream panels give people such
 * URLs.
 */
export function getImplicitXtreamCandidate(text: string) {
  const url = parseHttpUrl(text);
  const username = url?.searchParams.get('username');
  const password = url?.searchParams.get('password');
  return url && username && password ? { base: url.origin, username, password } : null;
}

export function isProviderDraftValid(draft: ProviderDraft, providers: readonly Provider[]) {
  if (!normalizeProviderName(draft.name) || hasProviderNameConflict(draft.name, providers)) return false;
  if (draft.mode === 'url') return isValidHttpUrl(draft.url);
  if (draft.mode === 'file') return hasMatchingFile(draft);
  return draft.username.trim() !== '' && draft.password !== '' && isValidHttpUrl(draft.xtreamUrl);
}

function hasMatchingFile({ url, fileSource }: ProviderDraft) {
  if (!fileSource || url !== fileSource.providerUrl) return false;
  const address = parseDesktopManagedM3uSourceUrl(url);
  return address?.sourceId === fileSource.sourceId && address.displayName === fileSource.displayName;
}

export interface DraftNotes {
  readonly hasNameConflict: boolean;
  readonly hasInvalidUrl: boolean;
  readonly hasInvalidServerUrl: boolean;
  readonly hasPanelAccount: boolean;
}

/** Returns the notes that the form shows while the person types. */
export function resolveDraftNotes(draft: ProviderDraft, providers: readonly Provider[]): DraftNotes {
  const isWrong = (address: string) => address.trim() !== '' && !isValidHttpUrl(address);
  return {
    hasNameConflict: hasProviderNameConflict(draft.name, providers),
    hasInvalidUrl: draft.mode === 'url' && isWrong(draft.url),
    hasInvalidServerUrl: draft.mode === 'xtream' && isWrong(draft.xtreamUrl),
    hasPanelAccount: draft.mode === 'url' && getImplicitXtreamCandidate(draft.url) !== null,
  };
}

/** Makes an id for a new provider. It never contains ":", which separates the parts of record ids. */
function createLocalProviderId(): string {
  // Only pages of a secure origin have `crypto.randomUUID`.
  if (typeof crypto.randomUUID === 'function') return crypto.randomUUID();
  const bytes = crypto.getRandomValues(new Uint8Array(12));
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
}

export function buildProviderRecordFromDraft(
  draft: ProviderDraft,
  idFactory: () => string = createLocalProviderId,
): Provider {
  const provider: Provider = {
    id: idFactory(),
    name: normalizeProviderName(draft.name),
    url: '',
    login: '',
    password: '',
    xtreamUrl: '',
    flag: 0,
    isXtream: true,
    isActive: true,
    allowedFormats: [],
    selectedFormat: null,
    expirationDate: null,
  };
  const account =
    draft.mode === 'xtream'
      ? { ...draft, base: draft.xtreamUrl }
      : draft.mode === 'url' && getImplicitXtreamCandidate(draft.url);
  if (!account) return { ...provider, url: draft.url.trim(), isXtream: false };
  const { base, username, password } = account;
  return { ...provider, login: username.trim(), password, xtreamUrl: base.trim() };
}
