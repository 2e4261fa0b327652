/** The build copies the WebAssembly file into the app, and replaces this URL by that of the copy. */
export const mediaInfoWasmUrl = new URL('mediainfo.js/MediaInfoModule.wasm', import.meta.url).href;
