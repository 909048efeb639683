import type { Point } from '#common';
import { ProjectOrientation, ProjectRatio, WhiteboardSDK, WhiteboardTool } from '../index.ts';

declare global {
  interface Window {
    /** Puts the whiteboard on the page's canvas. */
    openBoard: () => Promise<void>;
    /** A canvas that only draws a line to wherever the pointer goes. */
    openBareCanvas: () => void;
    /** Covers the board with this many strokes. */
    fill: (strokes: number) => void;
    /** Draws with several fingers at once, each with this many samples in a frame. */
    drawWithFingers: (fingers: number, samples: number, frames: number) => Promise<void>;
    /** For each pointer move, how many frames and milliseconds pass until its ink is visible. */
    delays: { frames: number; time: number }[];
  }
}

const canvas = document.querySelector<HTMLCanvasElement>('#canvas')!;
canvas.width = innerWidth * devicePixelRatio;
canvas.height = innerHeight * devicePixelRatio;

window.openBoard = async () => {
  const sdk = new WhiteboardSDK();
  await sdk.initialize({ whiteboardCanvasId: 'canvas' });
  sdk.settings.setUseTransparentBackground(true);
  sdk.settings.setUseMultitouchDrawing(true);
  await sdk.startNewFile('Bench', ProjectOrientation.Landscape, ProjectRatio.Widescreen);
  sdk.toolConfig.setIsZoomEnabled(false);
  sdk.toolConfig.setPenThickness(4);
  sdk.editor.setTool(WhiteboardTool.Pen);
};

window.openBareCanvas = () => {
  const context = canvas.getContext('2d')!;
  context.lineWidth = 4 * devicePixelRatio;
  context.lineCap = 'round';
  canvas.addEventListener('pointermove', ({ clientX, clientY }) => {
    context.lineTo(clientX * devicePixelRatio, clientY * devicePixelRatio);
    context.stroke();
    context.beginPath();
    context.moveTo(clientX * devicePixelRatio, clientY * devicePixelRatio);
  });
};

window.fill = (strokes) => {
  for (let stroke = 0; stroke < strokes; stroke++) {
    const x = ((stroke * 37) % 100) * (innerWidth / 104);
    const y = ((stroke * 61) % 97) * (innerHeight / 100);
    const send = (type: string, step: number) =>
      canvas.dispatchEvent(touch(type, 1, { x: x + 2 * step, y: y + 14 * Math.sin(step / 3) }));
    send('pointerdown', 0);
    for (let step = 1; step < 40; step++) send('pointermove', step);
    send('pointerup', 40);
  }
};

window.drawWithFingers = async (fingers, samples, frames) => {
  const place = (finger: number, step: number): Point => {
    const angle = step / 25 + finger;
    const radius = 40 + ((step / 12) % 90);
    return {
      x: (0.1 + 0.2 * (finger % 5)) * innerWidth + radius * Math.cos(angle),
      y: (finger < 5 ? 0.3 : 0.7) * innerHeight + radius * Math.sin(angle),
    };
  };
  const send = (type: string, step: number, coalesced: (finger: number) => PointerEvent[] = () => []) => {
    for (let finger = 0; finger < fingers; finger++) {
      canvas.dispatchEvent(touch(type, finger, place(finger, step), coalesced(finger)));
    }
  };
  send('pointerdown', 0);
  for (let frame = 1; frame <= frames; frame++) {
    await new Promise(requestAnimationFrame);
    const last = frame * samples;
    const between = Array.from({ length: samples }, (_, sample) => last - samples + 1 + sample);
    send('pointermove', last, (finger) => between.map((step) => touch('pointermove', finger, place(finger, step))));
  }
  send('pointerup', frames * samples);
};

/** Checks the canvas after each frame until the ink of the pointer move is there. */
window.delays = [];
window.addEventListener(
  'pointermove',
  ({ isTrusted, buttons, clientX, clientY, timeStamp }) => {
    if (!isTrusted || buttons === 0) return;
    let frames = 0;
    const look = () => {
      const [x, y] = [clientX * devicePixelRatio, clientY * devicePixelRatio];
      const alpha = canvas.getContext('2d')!.getImageData(x, y, 1, 1).data[3]!;
      if (alpha > 0) window.delays.push({ frames, time: performance.now() - timeStamp });
      else if (frames++ < 20) requestAnimationFrame(() => setTimeout(look));
    };
    requestAnimationFrame(() => setTimeout(look));
  },
  { capture: true },
);

function touch(type: string, finger: number, { x, y }: Point, coalescedEvents: PointerEvent[] = []): PointerEvent {
  const init = { bubbles: true, pointerId: finger + 100, pointerType: 'touch', clientX: x, clientY: y };
  return new PointerEvent(type, { ...init, coalescedEvents });
}
