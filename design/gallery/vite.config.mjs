import { realpathSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';

const root = fileURLToPath(new URL('../..', import.meta.url));

/** Relative addresses: the built gallery works below any path. */
export default defineConfig({
  root: fileURLToPath(new URL('.', import.meta.url)),
  base: './',
  cacheDir: `${root}build/.vite/gallery`,
  plugins: [react()],
  // The packages may stand outside the folder behind a link.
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
