import { join } from 'node:path';
import { installPackages, project } from './setup.mjs';

/** `npm run gallery`: serves the component gallery and prints its address; `--build` writes it to build/gallery. */
installPackages();
const { build, createServer } = await import('vite');
const configFile = join(project, 'design/gallery/vite.config.mjs');

if (process.argv.includes('--build')) {
  await build({ configFile, logLevel: 'warn' });
} else {
  const server = await createServer({ configFile });
  await server.listen();
  server.printUrls();
}
