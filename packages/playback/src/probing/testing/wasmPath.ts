import { createRequire } from 'node:module';

/** Under Node the library reads its WebAssembly from the disk. */
export const mediaInfoWasmUrl = createRequire(import.meta.url).resolve('mediainfo.js/MediaInfoModule.wasm');
