import { expect, test, vi } from 'vitest';
import { pause } from '#common';
import type { Project } from '../project.ts';
import { Thumbnails } from './thumbnails.ts';

/** The slides, each with the number of its last change, and of the one that its last picture shows. */
const slides = vi.hoisted(() => new Map<string, { changes: number; shown: number }>());
const drawing = vi.hoisted(() => ({ time: 50, total: 0 }));
vi.mock('../render/encode-picture.ts', () => ({ encodePicture: async () => new Blob() }));
vi.mock('../render/ready-slide.ts', () => ({
  readySlide: async (_: Project, id: string) => ({ id, size: { width: 16, height: 9 } }),
}));
vi.mock('../render/draw-slide.ts', () => ({
  drawWhole: async ({ id }: { id: string }) => {
    const slide = slides.get(id)!;
    slide.shown = slide.changes;
    drawing.total += drawing.time;
    await pause(drawing.time);
  },
}));

test('while a class draws on all slides, their pictures take little time, and end up to date', async () => {
  const thumbnails = new Thumbnails({ events: { emit: () => {} } } as unknown as Project);
  vi.useFakeTimers();
  try {
    for (let at = 0; at < 20; at++) slides.set(`slide-${at}`, { changes: 0, shown: -1 });
    for (const id of slides.keys()) void thumbnails.of(id);
    await vi.advanceTimersByTimeAsync(100);
    drawing.total = 0;
    for (let turn = 0; turn < 100; turn++) {
      for (const [id, slide] of slides) {
        slide.changes += 1;
        if (thumbnails.outdate(id)) void thumbnails.of(id);
      }
      await vi.advanceTimersByTimeAsync(100);
    }
    expect(drawing.total).toBeLessThan(2500);
    await vi.advanceTimersByTimeAsync(10_000);
    for (const { changes, shown } of slides.values()) expect(shown).toBe(changes);
  } finally {
    vi.useRealTimers();
  }
});
