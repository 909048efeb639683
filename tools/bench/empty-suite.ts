import { mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createBrowserShell } from '#platform/shell/browser';

/** The desktop with one window that shows an empty page: what the start of the suite is measured against. */
const folder = mkdtempSync(join(tmpdir(), 'tessaro-empty-'));
writeFileSync(join(folder, 'index.html'), '<!doctype html><div id="root"><h1>Empty</h1></div>');
const shell = createBrowserShell({
  userData: join(folder, 'data'),
  assets: join(process.cwd(), 'build/prod/shell'),
  pages: [folder],
});
await shell.application.whenReady();
const window = shell.windows.create({ page: { rights: { kind: 'menu', origins: ['file:'] } } });
window.page.loadFile(join(folder, 'index.html')).catch(() => {});
process.send?.({ say: shell.address() });
