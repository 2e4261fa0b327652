import path from 'node:path';

const [major, minor] = process.versions.node.split('.').map(Number);
// Every script imports this file, so that an older Node stops with a clear message.
if (major < 20 || (major === 20 && minor < 19)) {
  console.error(`Please install Node 20.19 or newer: this is ${process.version}.`);
  process.exit(1);
}

export const root = path.resolve(import.meta.dirname, '../..');
export const inRoot = (...parts) => path.join(root, ...parts);

/** The files of the second build, which uses the lab (an invented provider) instead of real services. */
export const labBuild = {
  electronHost: 'dist/main/lab.js',
  standInHost: 'dist/chromium/lab.js',
  page: 'dist/labRenderer/index.html',
};

/** The folder in which the command was typed. npm itself changes to the project's folder. */
export const callerFolder = process.env.INIT_CWD ?? process.cwd();
