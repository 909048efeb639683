import { realpathSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';

const root = fileURLToPath(new URL('../..', import.meta.url));

/** Relative addresses, so that the built gallery works in any folder. */
export default defineConfig({
  root: fileURLToPath(new URL('.', import.meta.url)),
  base: './',
  cacheDir: `${root}build/.vite/gallery`,
  plugins: [react()],
  // `node_modules` may be a link to a folder outside the project.
  server: { port: 0, fs: { allow: [root, realpathSync(`${root}node_modules`)] } },
  build: {
    outDir: `${root}build/gallery`,
    emptyOutDir: true,
    chunkSizeWarningLimit: 2000,
    rollupOptions: {
      input: ['index.html', 'overlays/index.html', 'portal/index.html'].map((page) => `${root}design/gallery/${page}`),
    },
  },
});
