/*
 * Serves the demo from its own folder, with access to the sources and packages of the whole
 * project.
 */
import { realpathSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';

/**
 * Ends with a slash, so names are appended without one.
 */
const project = fileURLToPath(new URL('../../..', import.meta.url));

/** The portal's frame alone: `npx vite --config webcommon/portal/demo/vite.config.mjs`. */
export default defineConfig({
  root: fileURLToPath(new URL('.', import.meta.url)),
  cacheDir: `${project}build/.vite/portal`,
  plugins: [react()],
  server: { fs: { allow: [project, realpathSync(`${project}node_modules`)] } },
});
