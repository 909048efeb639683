import { type Change, LineInputType, type StrokeRecord } from '#platform/engine';
import { LineType, ProjectOrientation, ProjectRatio, WhiteboardSDK, WhiteboardTool } from '../index.ts';
import { addObjects } from '../objects/index.ts';

declare global {
  interface Window {
    /** Opens a board with this many lines on the slide in view and on another one. */
    openLesson: (here: number, elsewhere: number) => Promise<void>;
    /** Does something with the board in each of this many frames. Returns the frames per second. */
    framesWhile: (work: Work, frames: number) => Promise<number>;
  }
}

type Work = 'pan' | 'zoom' | 'drag';

const canvas = document.querySelector<HTMLCanvasElement>('#canvas')!;
const sdk = new WhiteboardSDK();

window.openLesson = async (here, elsewhere) => {
  await sdk.initialize({ whiteboardCanvasId: 'canvas' });
  addObjects(sdk);
  await sdk.startNewFile('Lesson', ProjectOrientation.Landscape, ProjectRatio.Widescreen);
  const engine = sdk.context!.engine!;
  const other = engine.slides.add()!;
  const lines = [...linesOn(engine.slides.currentId, here), ...linesOn(other, elsewhere)];
  engine.run(lines.map((record): Change => ({ type: 'put', record })));
  sdk.editor.setTool(WhiteboardTool.Hand);
};

window.framesWhile = async (work, frames) => {
  const middle = { clientX: innerWidth / 2, clientY: innerHeight / 2 };
  const pointer = (type: string, shift = 0) => {
    const place = { clientX: middle.clientX + shift, clientY: middle.clientY + shift / 2 };
    const buttons = type === 'pointerup' ? 0 : 1;
    const init = { bubbles: true, cancelable: true, pointerId: 1, pointerType: 'mouse', isPrimary: true, buttons };
    canvas.dispatchEvent(new PointerEvent(type, { ...init, ...place }));
  };
  const steps: Readonly<Record<Work, (frame: number) => void>> = {
    pan: (frame) => turnWheel({ ...middle, deltaY: frame % 120 < 60 ? 12 : -12 }),
    zoom: (frame) => turnWheel({ ...middle, deltaY: frame % 120 < 60 ? -3 : 3, ctrlKey: true }),
    drag: (frame) => pointer('pointermove', 300 * Math.sin(frame / 30)),
  };
  if (work === 'drag') {
    selectAround(500);
    pointer('pointerdown');
  }
  await nextFrame();
  const start = performance.now();
  for (let frame = 0; frame < frames; frame++) {
    steps[work](frame);
    await nextFrame();
  }
  const time = performance.now() - start;
  if (work === 'drag') pointer('pointerup');
  return (1000 * frames) / time;
};

/** Selects this many strokes. They include the middle one, which the pointer drags. */
function selectAround(count: number): void {
  const ids = sdk
    .context!.engine!.steps()
    .flatMap(({ changes }) =>
      changes.flatMap((change) => (change.type === 'put' && change.record.kind === 'stroke' ? change.record.id : [])),
    );
  sdk.editor.select(ids.slice(0, count));
}

export function linesOn(slide: string, count: number): StrokeRecord[] {
  return Array.from({ length: count }, (_, line) => {
    const x = line === 0 ? innerWidth / 2 - 40 : ((line * 37) % 100) * (innerWidth / 104);
    const y = line === 0 ? innerHeight / 2 : ((line * 61) % 97) * (innerHeight / 100);
    const wave = line === 0 ? 0 : 14;
    return {
      kind: 'stroke',
      id: `${slide}-${line}`,
      slide,
      order: line + 1,
      samples: Array.from({ length: 40 }, (_, at) => [x + 2 * at, y + wave * Math.sin(at / 3), 16 * at, -1]).flat(),
      lineType: LineType.Pen,
      color: '#3c85e2',
      thickness: 4,
      hardness: 1,
      input: LineInputType.Touch,
    };
  });
}

function turnWheel(init: WheelEventInit): void {
  canvas.dispatchEvent(new WheelEvent('wheel', { bubbles: true, cancelable: true, ...init }));
}

function nextFrame(): Promise<unknown> {
  return new Promise(requestAnimationFrame);
}
