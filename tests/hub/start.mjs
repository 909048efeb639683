import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { runnerImport } from 'vite';

/**
 * Starts a widget hub without a desktop and prints the address of its presenter's page. Arguments: the folder that
 * keeps its state (a new one when left out), the e-mail address of who is signed in, and a build whose widgets are served.
 */
const [folder = mkdtempSync(join(tmpdir(), 'tessaro-hub-')), user, build] = process.argv.slice(2);
const { module } = await runnerImport(fileURLToPath(new URL('./hub-server.ts', import.meta.url)), {
  configFile: false,
  logLevel: 'error',
});
console.log(await module.startHub({ folder, user, build }));
