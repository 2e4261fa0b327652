/** The build copies this file to the interface's own files, and puts the copy's URL here. */
export const mediaInfoWasmUrl = new URL('mediainfo.js/MediaInfoModule.wasm', import.meta.url).href;
