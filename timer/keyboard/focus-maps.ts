import { TimerElementIds as ids, presetEditId, presetValueId } from '../element-id.ts';

export type ArrowKey = 'ArrowUp' | 'ArrowDown' | 'ArrowLeft' | 'ArrowRight';

/** Where an arrow key leads from a control: to the first of these that is there and can be used. */
export type FocusMap = Readonly<Record<string, Readonly<Partial<Record<ArrowKey, readonly string[]>>>>>;

/** Where the first arrow key leads while nothing has the focus. */
export const firstControls = [ids.play, ids.pause, ids.reset, ids.add, ids.presets, ids.settings];

const playButtons = [ids.pause, ids.play, ids.reset];
const controlBar = [ids.add, ids.presets, ids.settings];
const fromPlayButton = { ArrowUp: [ids.reset, ids.hoursUp, ids.dialTop], ArrowDown: controlBar };
const fromTimeArrow = { ArrowDown: [ids.play, ...controlBar] };

/** The page with any face: what a face doesn't have, or not while it runs, is passed over. */
export const pageFocusMap: FocusMap = {
  [ids.play]: fromPlayButton,
  [ids.pause]: fromPlayButton,
  [ids.reset]: { ArrowDown: [ids.pause, ids.play] },
  [ids.hoursDown]: fromTimeArrow,
  [ids.minutesDown]: fromTimeArrow,
  [ids.secondsDown]: fromTimeArrow,
  [ids.add]: { ArrowUp: playButtons, ArrowRight: [ids.presets, ids.settings] },
  [ids.presets]: { ArrowUp: playButtons, ArrowLeft: [ids.add], ArrowRight: [ids.settings] },
  [ids.settings]: { ArrowUp: playButtons, ArrowLeft: [ids.presets, ids.add] },
};

/** The presets stand one below the other, each with its pencil beside it. Only downwards leads around. */
export function presetFocusMap(count: number): FocusMap {
  const first = presetValueId(0);
  const rows = Array.from({ length: count }, (_, position) => [
    [
      presetValueId(position),
      {
        ArrowUp: [presetValueId(position - 1)],
        ArrowDown: [presetValueId(position + 1), first],
        ArrowRight: [presetEditId(position)],
      },
    ],
    [
      presetEditId(position),
      {
        ArrowUp: [presetEditId(position - 1)],
        ArrowDown: [presetEditId(position + 1), first],
        ArrowLeft: [presetValueId(position)],
      },
    ],
  ]);
  return Object.fromEntries(rows.flat());
}

/** The editor of a preset, as arrows lead through it: row by row, and around its ends. */
export const presetEditorGrid: readonly (readonly string[])[] = [
  [ids.presetHoursUp, ids.presetMinutesUp, ids.presetSecondsUp],
  [ids.presetHoursDigits, ids.presetMinutesDigits, ids.presetSecondsDigits],
  [ids.presetHoursDown, ids.presetMinutesDown, ids.presetSecondsDown],
  [ids.presetDone],
];
