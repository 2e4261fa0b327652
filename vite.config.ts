import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';

/** MediaInfo names its WebAssembly at a place where the file isn't. We tell it the real one, so that is no fault. */
const ignoreMediaInfoDefaultAddress: Plugin = {
  name: 'ignore-mediainfo-default-address',
  enforce: 'pre',
  transform: {
    filter: { id: /node_modules\/mediainfo\.js\// },
    handler: (code) =>
      code.replace("new URL('MediaInfoModule.wasm'", "new URL(/* @vite-ignore */ 'MediaInfoModule.wasm'"),
  },
};

export default defineConfig({
  root: 'desktop/renderer',
  // Settings come from the environment, or from `.env` in the project's folder.
  envDir: import.meta.dirname,
  // The page is loaded as a file, so its parts are found beside it.
  base: './',
  plugins: [react(), ignoreMediaInfoDefaultAddress],
  build: {
    outDir: '../../dist/renderer',
    emptyOutDir: true,
    // The one web view that loads it is as new as the runtime itself.
    target: 'chrome140',
    // The window must not wait for hundreds of flags: each is a file, read when it comes into sight.
    assetsInlineLimit: (file) => (file.includes('flag-icons') ? false : undefined),
    chunkSizeWarningLimit: 1500,
    rolldownOptions: { checks: { pluginTimings: false } },
  },
});
