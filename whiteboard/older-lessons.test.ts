import { expect, test } from 'vitest';
import type { Display, Engine } from '#platform/engine';
import { FileSystem } from '../platform/engine/api/file-system.ts';
import { convertFileToProjectFormat } from './older-lessons.ts';

/** An engine that takes a while for each file, and can't read an empty one. */
class SlowEngine {
  readonly FS = new FileSystem();
  readonly paths = new Set<string>();

  constructor() {
    const write = this.FS.writeFile.bind(this.FS);
    // Wraps the method on the instance, so that inputs written by the converter are recorded as
    // well as outputs.
    this.FS.writeFile = (path, bytes) => {
      this.paths.add(path);
      write(path, bytes);
    };
  }

  async convertToZenthra(input: string): Promise<string> {
    // Gives way to the other conversions. If they shared a path, one could overwrite another's
    // input before it is read.
    await new Promise((resolve) => setTimeout(resolve));
    const bytes = this.FS.readFile(input);
    // Throws after the input was written, so cleaning up after a failure is tested too.
    if (bytes.length === 0) throw new Error('Empty');
    this.FS.writeFile(`${input}.zenthra`, bytes);
    return `${input}.zenthra`;
  }

  get left(): string[] {
    // Reading a removed path throws, which drops it from the list. An empty file that remains
    // still counts, because its byte array is truthy.
    return [...this.paths].filter((path) => {
      try {
        return this.FS.readFile(path);
      } catch {
        return false;
      }
    });
  }
}

test('files with the same name can be converted at the same time, and leave no temporary files', async () => {
  const engine = new SlowEngine();
  // `allSettled` keeps the order of the inputs and lets the one expected failure stand beside the
  // two successes.
  const answers = await Promise.allSettled(
    ['one', 'other', ''].map(async (content) => {
      const file = new File([content], 'Unit.txt');
      const converted = await convertFileToProjectFormat(engine as unknown as Engine, file, {} as Display);
      return [converted.name, await converted.text()];
    }),
  );
  expect(answers).toMatchObject([
    { value: ['Unit.zenthra', 'one'] },
    { value: ['Unit.zenthra', 'other'] },
    { reason: { message: 'Empty' } },
  ]);
  expect(engine.left).toEqual([]);
});
