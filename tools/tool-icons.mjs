/** Writes the launcher's icons as files, for the windows of the tools: `node tools/tool-icons.mjs`. */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { createElement } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';
import { createServer } from 'vite';
import { project } from './setup.mjs';

const out = join(project, 'pages/public/icons');
const vite = await createServer({
  root: project,
  configFile: false,
  appType: 'custom',
  server: { middlewareMode: true },
});
const { getTool } = await vite.ssrLoadModule('/pages/launcher/tools/index.ts');
const { Tool } = await vite.ssrLoadModule('/common/tool.ts');
mkdirSync(out, { recursive: true });
for (const tool of [Tool.AppZenthra, Tool.AppAmpliro, Tool.AppSpinner, Tool.AppTimer]) {
  const drawing = renderToStaticMarkup(createElement(getTool(tool).icon, { xmlns: 'http://www.w3.org/2000/svg' }));
  writeFileSync(join(out, `${tool}.svg`), `${drawing}\n`);
}
await vite.close();
