import path from 'node:path';

export const root = path.resolve(import.meta.dirname, '../..');
export const inRoot = (...parts) => path.join(root, ...parts);

/** Where the command was typed; npm itself goes to the project's folder. */
export const callerFolder = process.env.INIT_CWD ?? process.cwd();
