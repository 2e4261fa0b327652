import { createRequire } from 'node:module';

/** Replaces `wasmUrl.ts` in tests, where MediaInfo reads its WebAssembly file from the disk. */
export const mediaInfoWasmUrl = createRequire(import.meta.url).resolve('mediainfo.js/MediaInfoModule.wasm');
