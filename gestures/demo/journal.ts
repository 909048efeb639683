/*
 * Shows gesture events on a page as a caption with a detail line, a log with one row for each
 * gesture, and a checklist of things to try. `tell` finds the gesture's entry by id or begins one,
 * counts the phase, rewrites the row, and then updates the checklist and caption. An entry lasts
 * until the gesture's final event, after which its row stays in the log as it is. The page's
 * elements are looked up during construction, so they must exist by then.
 */
import { GestureEventPhase } from '../index.ts';

/**
 * Apart from "Chord", each text must equal a gesture's name exactly, because `tell` uses the name
 * as the key. A name that isn't listed marks nothing.
 */
const ideas = [
  'Tap',
  'Double tap',
  'Triple tap',
  'Two-finger tap',
  'Press',
  'Drag',
  'Draw',
  'Pinch',
  'Wheel',
  'Wheel zoom',
  'Hover',
  'Chord',
];

const maxLines = 40;

interface Told {
  gestureId: string;
  phase: GestureEventPhase;
  final?: boolean;
}

interface Entry {
  row: HTMLLIElement;
  name: string;
  /** The phases that the handler has received, with the number of successive events in each. */
  phases: { phase: GestureEventPhase; count: number }[];
}

/** Shows the name of the latest gesture, a log of all gestures, and a checklist of those that were tried. */
export class Journal {
  readonly #caption = document.querySelector('#caption')!;
  readonly #detail = document.querySelector('#detail')!;
  readonly #list = document.querySelector('#journal')!;
  readonly #entries = new Map<string, Entry>();
  /**
   * The id of the gesture that last set the caption. Events of other gestures leave the detail
   * line alone.
   */
  #captioned = '';
  readonly #ideas = new Map(ideas.map((idea) => [idea, document.createElement('li')]));

  constructor() {
    for (const [idea, item] of this.#ideas) item.textContent = idea;
    document.querySelector('#ideas')!.append(...this.#ideas.values());
  }

  /** Without a name, the gesture's current one is kept. */
  tell(name: string | undefined, device: string, { gestureId, phase, final }: Told): void {
    const entry = this.#entries.get(gestureId) ?? this.#begin(gestureId);
    const last = entry.phases.at(-1);
    // One start, two updates and a completion are logged as "start, update × 2, complete".
    if (last?.phase === phase) last.count++;
    else entry.phases.push({ phase, count: 1 });
    const renamed = name !== undefined && name !== entry.name;
    if (renamed) entry.name = name;
    this.#write(entry, device, phase);
    if (final) this.#entries.delete(gestureId);
    // A canceled gesture keeps its row, but it doesn't count as tried.
    if (phase === GestureEventPhase.cancel) return;
    const isChord = device === 'keys' && entry.name.includes(' + ');
    this.#ideas.get(isChord ? 'Chord' : entry.name)?.classList.add('seen');
    if (entry.name === 'Hover') return;
    if (renamed) {
      this.#captioned = gestureId;
      this.#caption.textContent = entry.name;
    }
    if (this.#captioned === gestureId) this.#detail.textContent = `${device}, ${phase}`;
  }

  #begin(gestureId: string): Entry {
    const entry: Entry = { row: document.createElement('li'), name: '', phases: [] };
    this.#entries.set(gestureId, entry);
    this.#list.prepend(entry.row);
    // New rows go on top, so the last one is the oldest.
    if (this.#list.children.length > maxLines) this.#list.lastElementChild!.remove();
    return entry;
  }

  #write({ row, name, phases }: Entry, device: string, phase: GestureEventPhase): void {
    row.className = phase;
    const parts = {
      strong: name,
      device,
      phases: phases.map((each) => (each.count > 1 ? `${each.phase} × ${each.count}` : each.phase)).join(', '),
    };
    row.replaceChildren(
      ...Object.entries(parts).map(([part, text]) => {
        const element = document.createElement(part === 'strong' ? 'strong' : 'span');
        element.className = part;
        element.textContent = text;
        return element;
      }),
    );
  }
}
