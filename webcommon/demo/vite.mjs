import { realpathSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';

const project = fileURLToPath(new URL('../..', import.meta.url));

/** Serves pages of a micro-app without the suite. */
export function demoOf(app, pages) {
  const root = `${project}${app}/`;
  return defineConfig({
    root,
    cacheDir: `${project}build/.vite/${app}`,
    base: './',
    plugins: [react(), cloud()],
    // Vite would reload the page when it discovers this dependency.
    optimizeDeps: { include: ['lottie-web/build/player/lottie_light_canvas'] },
    build: { rollupOptions: { input: pages.map((page) => root + page) } },
    server: { port: 0, fs: { allow: [project, realpathSync(`${project}node_modules`)] } },
  });
}

/** Stores the settings until the server ends. */
function cloud() {
  let json = null;
  const answer = ({ middlewares }) => {
    middlewares.use('/profile/graphql', async (request, response) => {
      const chunks = [];
      for await (const chunk of request) chunks.push(chunk);
      const { operationName, variables } = JSON.parse(Buffer.concat(chunks).toString());
      if (operationName === 'updatePanelAppPreference') json = variables.jsonData;
      response.end(JSON.stringify({ data: { [operationName]: json && { json } } }));
    });
  };
  return { name: 'cloud', configureServer: answer, configurePreviewServer: answer };
}
