import { realpathSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';

const root = fileURLToPath(new URL('..', import.meta.url));
const project = fileURLToPath(new URL('../..', import.meta.url));

/** The faces without the suite: `npx vite --config timer/demo/vite.config.mjs`, then open /faces.html. */
export default defineConfig({
  root,
  cacheDir: `${project}build/.vite/timer`,
  plugins: [react()],
  base: './',
  build: { rollupOptions: { input: `${root}faces.html` } },
  server: { port: 0, fs: { allow: [project, realpathSync(`${project}node_modules`)] } },
});
