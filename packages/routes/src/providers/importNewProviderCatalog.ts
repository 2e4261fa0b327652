/*
 * Runs the steps of adding a provider through functions that the caller passes in.
 */
import type { Provider } from '@qelvo/library';

interface NewProviderImport<Result> {
  readonly provider: Provider;
  readonly saveProvider: (provider: Provider) => Promise<void>;
  readonly importCatalog: (provider: Provider) => Promise<Result>;
  readonly clearCatalog: (providerId: string) => Promise<void>;
  readonly removeProvider: (providerId: string) => Promise<void>;
}

/** Stores a provider and imports its catalogue. If the import fails, both are removed again. */
export async function importNewProviderCatalog<Result>(input: NewProviderImport<Result>): Promise<Result> {
  const { provider } = input;
  // Stays outside the `try`, so a failed save starts no cleanup.
  await input.saveProvider(provider);
  try {
    return await input.importCatalog(provider);
  } catch (error) {
    // The catalogue is cleared while its provider still exists. `finally` removes the provider
    // even when the clearing fails.
    try {
      await input.clearCatalog(provider.id);
    } finally {
      await input.removeProvider(provider.id);
    }
    throw error;
  }
}
