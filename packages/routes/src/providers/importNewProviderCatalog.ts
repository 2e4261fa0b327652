import type { Provider } from '@qelvo/library';

interface NewProviderImport<Result> {
  readonly provider: Provider;
  readonly saveProvider: (provider: Provider) => Promise<void>;
  readonly importCatalog: (provider: Provider) => Promise<Result>;
  readonly clearCatalog: (providerId: string) => Promise<void>;
  readonly removeProvider: (providerId: string) => Promise<void>;
}

/** Stores a provider with its catalogue, or leaves nothing of either. */
export async function importNewProviderCatalog<Result>(input: NewProviderImport<Result>): Promise<Result> {
  const { provider } = input;
  await input.saveProvider(provider);
  try {
    return await input.importCatalog(provider);
  } catch (error) {
    try {
      await input.clearCatalog(provider.id);
    } finally {
      await input.removeProvider(provider.id);
    }
    throw error;
  }
}
