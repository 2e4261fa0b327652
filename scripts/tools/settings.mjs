// Gives the environment variables VITE_QELVO_* to the builds of the interface. `.env.example` describes each
// variable. The lab is an invented provider on this machine, for tests and development.
import { pathToFileURL } from 'node:url';
import { labPlaceholder, labSettings } from '../../lab/settings.mjs';
import { inRoot, labBuild } from './paths.mjs';

/** The files from which Vite reads environment variables. */
export const settingsFiles = ['.env', '.env.local', '.env.production', '.env.production.local'];

/** Returns the variables VITE_QELVO_* as a text. If it has changed, the interface must be built again. */
export const describeEnvironmentSettings = () =>
  JSON.stringify(
    Object.entries(process.env)
      .filter(([name]) => name.startsWith('VITE_QELVO_'))
      .sort(),
  );

/**
 * Returns Vite's options for a build that uses the lab's URLs instead of the developer's environment
 * variables. `toCode` turns the value of a variable into code.
 */
const withLabSettings = (toCode) => ({
  envDir: false,
  // No variable has this prefix, so Vite takes none from the environment.
  envPrefix: 'QELVO_NO_SETTING_',
  define: Object.fromEntries(
    Object.entries(labSettings).map(([name, value]) => [`import.meta.env.${name}`, toCode(value)]),
  ),
});

export const pointedAtLab = (baseUrl) =>
  withLabSettings((value) => JSON.stringify(value.replace(labPlaceholder, baseUrl)));

const labParameter = 'lab';
const labOfPage = `new URLSearchParams(location.search).get('${labParameter}')`;

/**
 * Options for a build that works with every lab, because tests run many labs at the same time. The page reads
 * its lab's URL from the parameter "lab" of its own URL; without this parameter, the variables VITE_QELVO_*
 * are empty.
 */
export const pointedAtAnyLab = withLabSettings(
  (value) => `(${labOfPage} ? ${JSON.stringify(value)}.replace('${labPlaceholder}', ${labOfPage}) : '')`,
);

export function resolveLabPageUrl(baseUrl) {
  const url = pathToFileURL(inRoot(labBuild.page));
  if (baseUrl) url.searchParams.set(labParameter, baseUrl);
  return url.href;
}
