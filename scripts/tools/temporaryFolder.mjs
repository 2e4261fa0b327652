import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';

/**
 * Creates one folder for the temporary files of all tests. The returned function deletes it when the tests
 * have ended.
 */
export default function createTemporaryFolder() {
  const folder = mkdtempSync(path.join(tmpdir(), 'qelvo-tests-'));
  process.env.TMPDIR = folder;
  // Tries again, because browsers that are just ending can still write into the folder.
  return () => rmSync(folder, { recursive: true, force: true, maxRetries: 10 });
}
