import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { SystemRecord } from '../system/system-record.ts';
import { listenOnOwnPort } from './port.ts';

const log = { info() {}, warn() {}, error() {} };

test('if Windows has reserved the saved port, this run uses another one, and the next run tries it again', async () => {
  const record = new SystemRecord(mkdtempSync(join(tmpdir(), 'tessaro-port-')));
  const open: number[] = [];
  const reserved = new Set<number>();
  const server = {
    async listen(port: number) {
      if (reserved.has(port)) throw Object.assign(new Error(`listen EACCES 127.0.0.1:${port}`), { code: 'EACCES' });
      open.push(port);
    },
  };
  const listen = () => listenOnOwnPort(server, undefined, record, log);
  expect(await listen()).toBeUndefined();
  const [kept] = open;
  reserved.add(kept!);
  expect(await listen()).toBe(kept);
  reserved.clear();
  expect(await listen()).toBeUndefined();
  expect(open).toEqual([kept, expect.any(Number), kept]);
  reserved.add(4000);
  await expect(listenOnOwnPort(server, 4000, record, log)).rejects.toThrow('Port 4000 is taken');
});
