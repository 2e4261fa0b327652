import { prepareMedia } from '@qelvo/lab';
import { buildLabApp } from '../../scripts/build.mjs';
import { buildPlayerModule } from '../../scripts/tools/setup.mjs';

/** Runs once before all tests that use the real app. If the build fails, none of them runs. */
export default async function prepareJourneys() {
  buildPlayerModule();
  await Promise.all([buildLabApp(), prepareMedia()]);
}
