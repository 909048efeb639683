import type { WebSocketRoute } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { WebSocket } from 'ws';
import { type Board, openRoom, type Room } from './board.fixture.ts';
import { TouchServer } from './touch-server.ts';

let room: Room;
let server: TouchServer;
let board: Board;
beforeAll(async () => {
  [room, server] = await Promise.all([openRoom(), TouchServer.start()]);
  // The page knows one port; another test run may have it.
  board = await room.open('?touch-server', async (page) => {
    await page.routeWebSocket('ws://localhost:3456', (route) => connect(route, server.port));
  });
});
afterAll(async () => {
  await server?.stop();
  await room?.close();
});

function connect(route: WebSocketRoute, port: number): void {
  const socket = new WebSocket(`ws://127.0.0.1:${port}`);
  socket.on('message', (data: Buffer) => route.send(data));
  socket.on('close', () => route.close());
  // The page tries again after the server has gone.
  socket.on('error', () => route.close());
  route.onClose(() => socket.close());
}

const place = (x: number, y: number) => ({ x: x / 1200, y: y / 800 });

test('fingers and the pen of a panel draw, and its eraser erases', async () => {
  const canvas = board.page.getByTestId('whiteboard-canvas');
  await expect.poll(() => canvas.getAttribute('role')).toBe('application');
  await expect.poll(() => server.pages).toBe(1);
  for (let x = 100; x <= 400; x += 20) {
    server.send([
      { id: 1, ...place(x, 100) },
      { id: 2, ...place(x, 200), type: 'pen', pressure: 0.9 },
    ]);
  }
  server.send([{ id: 2, ...place(400, 200), type: 'pen' }]);
  server.send([]);
  await expect.poll(() => board.isInked([250, 100])).toBe(true);
  expect(await board.isInked([250, 200])).toBe(true);

  const eraser = (y: number) => ({ id: 3, ...place(300, y), type: 'eraser' }) as const;
  for (let y = 60; y <= 240; y += 10) server.send([eraser(y)]);
  await expect.poll(() => board.isInked([300, 200])).toBe(false);
  expect([await board.isInked([300, 100]), await board.isInked([350, 100])]).toEqual([false, true]);
  // The eraser leaves alone what another finger draws behind it.
  for (let x = 200; x <= 400; x += 20) server.send([eraser(240), { id: 4, ...place(x, 150) }]);
  server.send([eraser(240)]);
  server.send([]);
  await expect.poll(() => board.page.evaluate(() => window.whiteboard.actions.getState().canFinishDrawing)).toBe(false);
  expect([await board.isInked([300, 150]), await board.isInked([300, 100])]).toEqual([true, false]);
});

test('if the touch server stops, all touches end', async () => {
  for (let x = 100; x <= 400; x += 20) server.send([{ id: 9, ...place(x, 400) }]);
  await expect.poll(() => board.isInked([250, 400])).toBe(true);
  const isDrawing = () => board.page.evaluate(() => window.whiteboard.actions.getState().canFinishDrawing);
  expect(await isDrawing()).toBe(true);
  await server.stop();
  await expect.poll(isDrawing).toBe(false);
  expect(await board.isInked([250, 400])).toBe(true);
});
