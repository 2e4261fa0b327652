import { prepareMedia } from '@qelvo/lab';
import { buildLabApp } from '../../scripts/build.mjs';
import { setUp } from '../../scripts/tools/setup.mjs';

/** Runs once before all tests that use the real app. If something is missing, none of them runs. */
export default async function prepareJourneys() {
  setUp();
  await Promise.all([buildLabApp(), prepareMedia()]);
}
