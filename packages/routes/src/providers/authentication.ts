import {
  authenticateProvider,
  createDevProxyingFetch,
  createFetchProviderAuthGateway,
  type ProviderAuthGateway,
  providerNetworkTimeoutMs,
} from '@qelvo/catalog';
import type { Provider } from '@qelvo/library';
import { isLoginRefused, resolveErrorCode } from '@qelvo/shell';
import { buildProviderRecordFromDraft, getImplicitXtreamCandidate, type ProviderDraft } from './draft';

const defaultProviderAuthGateway = createFetchProviderAuthGateway({
  fetchImpl: createDevProxyingFetch(),
});

interface DraftAuthentication {
  readonly draft: ProviderDraft;
  readonly gateway?: ProviderAuthGateway;
  readonly idFactory?: () => string;
}

/** Resolves to the provider to store; rejects when its server doesn't accept it. */
export async function authenticateProviderDraft(options: DraftAuthentication): Promise<Provider> {
  const { draft, gateway = defaultProviderAuthGateway, idFactory } = options;
  const provider = buildProviderRecordFromDraft(draft, idFactory);
  const timeoutMs = providerNetworkTimeoutMs;
  try {
    const mode = draft.mode === 'xtream' ? 'xtream' : 'url';
    return await authenticateProvider({ provider, mode, gateway, timeoutMs });
  } catch (error) {
    if (!shouldFallbackToUrlProbe(draft, provider, error)) throw error;
    const url = draft.url.trim();
    // `authenticateProvider` would log in to the Xtream panel again. `probePlaylistUrl` only checks that the
    // URL returns an M3U list.
    await gateway.probePlaylistUrl(url, timeoutMs).catch((probeError: unknown) => {
      // If the panel has refused the login, the person sees that error, because it explains why the M3U list
      // can't be loaded.
      throw isLoginRefused(error) ? error : probeError;
    });
    return { ...provider, url, login: '', password: '', xtreamUrl: '', isXtream: false };
  }
}

/**
 * True when the URL looks like a URL of an Xtream panel, but the server doesn't answer like a panel. Then the
 * URL may still lead to an M3U list.
 */
const shouldFallbackToUrlProbe = (draft: ProviderDraft, provider: Provider, error: unknown) =>
  draft.mode === 'url' &&
  provider.url.trim() === '' &&
  getImplicitXtreamCandidate(draft.url) !== null &&
  ['network', 'bad_response', 'unreadable_data'].includes(resolveErrorCode(error));
