/*
 * Runs a copy of the tools in a temporary project whose Electron installer always fails, and
 * checks the messages printed. Each call starts a new Node process, so only files, such as the
 * mark of a failed download, carry over from one to the next.
 */
import { execFileSync } from 'node:child_process';
import { cpSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { pathToFileURL } from 'node:url';
import { expect, onTestFinished, test } from 'vitest';

test.runIf(process.platform === 'linux')('tells why Electron is missing or can not start', () => {
  const root = mkdtempSync(path.join(tmpdir(), 'a folder with spaces '));
  onTestFinished(() => rmSync(root, { recursive: true }));
  const tools = path.join(root, 'scripts/tools');
  const electron = path.join(root, 'node_modules/electron');
  // paths.mjs derives the project's root from its own location, so the copy looks for Electron in
  // the temporary folder.
  cpSync(import.meta.dirname, tools, { recursive: true });
  mkdirSync(electron, { recursive: true });
  writeFileSync(path.join(electron, 'install.js'), "throw new Error('The line is cut')");
  // Without this file, `adviseOnAbort` would return null before it looks for a space in the path.
  writeFileSync(path.join(electron, 'chrome-sandbox'), '');

  const run = (code: string) => {
    const script = `import * as runtime from '${pathToFileURL(path.join(tools, 'runtime.mjs'))}'; ${code}`;
    // With the value "chromium" from outside, `chooseRuntime` would never try the installer.
    const env = { ...process.env, QELVO_RUNTIME: '' };
    return execFileSync(process.execPath, ['--input-type=module', '-e', script], { env, encoding: 'utf8' });
  };
  const start = () => run('runtime.chooseRuntime(console.log)');
  expect(start()).toMatch(/Error: The line is cut.*don't see it.*install\.js/s);
  // Electron isn't fetched again on the same day.
  expect(start()).toMatch(/^The system's Chromium.*don't see it.*install\.js/s);

  const program = JSON.stringify(path.join(electron, 'electron'));
  expect(run(`console.log(runtime.adviseOnAbort({ program: ${program} }, 'SIGTRAP'))`)).toMatch(
    /without a space/,
  );
});
