/** Serves the component gallery and prints its address; with `--build` writes it to build/gallery instead. */
import { fileURLToPath } from 'node:url';
import { build, createServer } from 'vite';

const configFile = fileURLToPath(new URL('../design/gallery/vite.config.mjs', import.meta.url));

if (process.argv.includes('--build')) {
  await build({ configFile, logLevel: 'warn' });
} else {
  const server = await createServer({ configFile });
  await server.listen();
  server.printUrls();
}
