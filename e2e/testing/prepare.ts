import { prepareMedia } from '@qelvo/lab';
import { buildLabApp } from '../../scripts/build.mjs';

/** Runs once before all journeys. When the sources don't build, no journey runs. */
export default async function prepareJourneys() {
  await Promise.all([buildLabApp(), prepareMedia()]);
}
