import { setTimeout as wait } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { runnerImport } from 'vite';

/** Stands in for a panel's touch server: two fingers draw rings on every page that listens, until it is stopped. */
const { module } = await runnerImport(fileURLToPath(new URL('./touch-server.ts', import.meta.url)), {
  configFile: false,
  logLevel: 'error',
});
const server = await module.TouchServer.start(3456);
console.log('The fingers draw on http://localhost:5173/?touch-server as soon as "npx vite whiteboard/demo" shows it.');

for (let ring = 0; ; ring++) {
  const [x, y] = [0.15 + 0.1 * (ring % 8), 0.45 + 0.15 * (ring % 3)];
  for (let turn = 0; turn <= 6.4; turn += 0.1) {
    const finger = (id, radius) => ({ id, x: x + radius * Math.cos(turn), y: y + 1.6 * radius * Math.sin(turn) });
    server.send([finger(2 * ring, 0.04), finger(2 * ring + 1, 0.02)]);
    await wait(16);
  }
  server.send([]);
  await wait(300);
}
