import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';

/**
 * mediainfo.js contains a URL for its WebAssembly file, but no file lies there. The app gives the package the
 * right URL, so this plugin hides Vite's warning about the wrong one.
 */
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
  // The variables VITE_QELVO_* come from the environment, or from `.env` in the project's folder.
  envDir: import.meta.dirname,
  // The built page is opened as a local file, so the URLs of its scripts and styles must be relative.
  base: './',
  plugins: [react(), ignoreMediaInfoDefaultAddress],
  build: {
    outDir: '../../dist/renderer',
    emptyOutDir: true,
    // The interface runs only in Electron or a recent Chromium, so it needn't support older browsers.
    target: 'chrome140',
    assetsInlineLimit(file) {
      // The flags of countries stay separate files, which load when they come into view. Otherwise the window
      // would wait for hundreds of them.
      if (file.includes('flag-icons')) return false;
      // The page's content policy forbids scripts to read files, so WebAssembly is a part of the script.
      return file.endsWith('.wasm') || undefined;
    },
    chunkSizeWarningLimit: 4000,
    rolldownOptions: {
      checks: { pluginTimings: false },
      // The log names the components when a screen can't be drawn.
      output: { minify: { mangle: { keepNames: true } } },
    },
  },
});
