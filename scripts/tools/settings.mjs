// Gives the interface's settings (VITE_QELVO_*) to the builds. `.env.example` describes each setting.
import { pathToFileURL } from 'node:url';
import { labPlaceholder, labSettings } from '../../lab/settings.mjs';
import { inRoot, labBuild } from './paths.mjs';

/** The files in which Vite looks for settings. */
export const settingsFiles = ['.env', '.env.local', '.env.production', '.env.production.local'];

/** Returns a text that changes whenever a setting in the environment does. */
export const describeEnvironmentSettings = () =>
  JSON.stringify(
    Object.entries(process.env)
      .filter(([name]) => name.startsWith('VITE_QELVO_'))
      .sort(),
  );

/**
 * Returns Vite's options for a build with the lab's settings instead of the developer's own. `toCode` turns a
 * setting's value into code.
 */
const withLabSettings = (toCode) => ({
  envDir: false,
  // No variable has this prefix, so Vite takes no settings from the environment.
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
 * Tests run many labs at the same time, each on its own port, but there is only one build for them. It reads
 * the lab's URL from the URL of its page. A page that names no lab has no settings.
 */
export const pointedAtAnyLab = withLabSettings(
  (value) => `(${labOfPage} ? ${JSON.stringify(value)}.replace('${labPlaceholder}', ${labOfPage}) : '')`,
);

export function resolveLabPageUrl(baseUrl) {
  const url = pathToFileURL(inRoot(labBuild.page));
  if (baseUrl) url.searchParams.set(labParameter, baseUrl);
  return url.href;
}
