import { prepareMedia } from '@qelvo/lab';
import { buildLabApp } from '../../scripts/build.mjs';
import { buildPlayerModule } from '../../scripts/tools/setup.mjs';

/** Runs once before all journeys. When the sources don't build, no journey runs. */
export default async function prepareJourneys() {
  buildPlayerModule();
  await Promise.all([buildLabApp(), prepareMedia()]);
}
