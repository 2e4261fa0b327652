/** The build puts the file among the interface's own, and writes its address here. */
export const mediaInfoWasmUrl = new URL('mediainfo.js/MediaInfoModule.wasm', import.meta.url).href;
