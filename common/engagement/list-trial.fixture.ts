import type { AppSettings, DatedList } from './app-settings.ts';
import {
  copyOf,
  datedChange,
  type EngagementRecord,
  forCloud,
  mergeWithCloud,
  withCopy,
  withSettings,
} from './engagement-record.ts';
import { randomFrom } from './random.fixture.ts';

/**
 * Simulates one list in several windows of two computers. The cloud is read and written in two steps, and clocks are
 * wrong by up to an hour. The data of a computer is put back from backups, also from those of the other one. For every
 * fourth seed an old program without dates changes the list, too; for another fourth the list is so short that it could
 * become empty.
 */
export class ListTrial {
  readonly #random: () => number;
  readonly #computers = [0, 1].map(
    (): Computer => ({ record: withCopy({}, 'Spinner', '', start), windows: [], clockError: 0 }),
  );
  readonly #hasOldProgram: boolean;
  readonly #isShort: boolean;
  readonly #added = new Set(['Ben', 'constructor', 'Cy\nDee', '__proto__']);
  readonly #removed = new Set<string>();
  readonly #replaced = new Set<unknown>();
  readonly #backups: EngagementRecord[] = [];
  #cloud = start;
  #time = 1e6;
  #made = 0;

  constructor(seed: number) {
    this.#random = randomFrom(seed);
    this.#hasOldProgram = seed % 4 === 0;
    this.#isShort = seed % 4 === 1;
  }

  run(steps: number): void {
    for (let step = 0; step < steps; step += 1) {
      this.#time += Math.floor(this.#random() * 60_000);
      this.#act(this.#pick(this.#computers)!);
    }
  }

  findFaults(): string[] {
    for (const computer of [...this.#computers, ...this.#computers]) this.#write(computer, this.#cloud);
    const { settings, list_value, style } = listIn(this.#cloud);
    const there = titlesOf(list_value);
    const ben = (list_value as Item[]).find(({ title }) => title === 'Ben');
    const adas = there.filter((name) => name === 'Ada').length;
    const copies = this.#computers.map(({ record }) => listIn(copyOf(record, 'Spinner', '')!));
    const isSame = copies.every(
      (copy) => JSON.stringify([copy.settings, copy.list_value]) === JSON.stringify([settings, list_value]),
    );
    const faults = [
      ...[...this.#added]
        .filter((name) => !this.#removed.has(name) && !there.includes(name))
        .map((name) => `${name} is lost`),
      ...(!this.#removed.has('Ada') && adas !== 2 ? [`there are ${adas} Adas`] : []),
      ...(there.length < 2 ? ['the list is empty'] : []),
      ...(isSame ? [] : ['copies differ']),
      ...(ben && ben.color !== style ? [`Ben has color ${ben.color} in style ${style}`] : []),
    ];
    // Names may come back if an old program has removed them without a date, or if the list would be empty otherwise.
    if (this.#hasOldProgram || this.#isShort) return faults;
    const back = [...this.#removed].filter((name) => name !== 'Ada' && there.includes(name));
    const old = Object.values(settings as object).filter((value) => this.#replaced.has(value));
    return [...faults, ...back.map((name) => `${name} is back`), ...old.map((value) => `the setting ${value} is back`)];
  }

  #act(computer: Computer): void {
    const window = this.#pick(computer.windows);
    const what = this.#random();
    if (what < 0.2 && computer.windows.length < 4) {
      this.#made += 1;
      computer.windows.push({ id: this.#made, settings: copyOf(computer.record, 'Spinner', '')! });
    } else if (what < 0.3) computer.windows = computer.windows.filter((other) => other !== window);
    else if (what < 0.6 && window) {
      window.settings = datedChange(
        'Spinner',
        window.settings,
        this.#edited(window.settings),
        this.#time + computer.clockError,
      );
      computer.record = withSettings(
        computer.record,
        { app: 'Spinner', id: window.id, userId: '' },
        structuredClone(window.settings),
      );
    } else if (what < 0.75) computer.read = this.#cloud;
    else if (what < 0.9 && computer.read) {
      this.#write(computer, computer.read);
      computer.read = undefined;
    } else if (what > 0.9 && what < 0.94 && this.#computers.every(({ read }) => !read)) this.#putBack(computer);
    else if (what > 0.97) computer.clockError = (this.#random() - 0.5) * 7.2e6;
    else if (what > 0.94 && this.#hasOldProgram && this.#computers.every(({ read }) => !read)) {
      const changed = this.#edited(this.#cloud);
      const date = Math.max(this.#time, (listIn(changed).last_modified_date ?? 0) + 1);
      this.#cloud = { spinnerList: [{ ...listIn(changed), last_modified_date: date }], _updatedTime: date };
    }
  }

  /** Replaces a computer's data by a copy of earlier data, or of the other computer's. The cloud has all of it. */
  #putBack(computer: Computer): void {
    this.#write(computer, this.#cloud);
    this.#backups.push(computer.record);
    computer.record = this.#pick(this.#backups)!;
    computer.windows = [];
  }

  #write(computer: Computer, read: AppSettings): void {
    const merged = mergeWithCloud('Spinner', read, copyOf(computer.record, 'Spinner', '')!);
    computer.record = withCopy(computer.record, 'Spinner', '', merged);
    this.#cloud = structuredClone(forCloud('Spinner', merged));
  }

  #edited(settings: AppSettings): AppSettings {
    const list = listIn(settings);
    const items = [...(list.list_value as Item[])];
    const chosen = Math.floor(this.#random() * items.length);
    const kind = this.#random();
    this.#made += 1;
    if (kind < 0.45) {
      const title = `pupil ${this.#made}`;
      this.#added.add(title);
      return { ...settings, spinnerList: [{ ...list, list_value: items.toSpliced(chosen, 0, { title }) }] };
    }
    if (kind < 0.65 && items.length > (this.#isShort ? 2 : 6)) {
      this.#removed.add(items[chosen]!.title);
      return { ...settings, spinnerList: [{ ...list, list_value: items.toSpliced(chosen, 1) }] };
    }
    if (kind < 0.72) {
      const colored = items.map((item) => ({ ...item, color: this.#made }));
      return { ...settings, spinnerList: [{ ...list, style: this.#made, list_value: colored }] };
    }
    const name = kind < 0.86 ? 'sound' : 'repeat';
    const before = list.settings as Record<string, unknown>;
    this.#replaced.add(before[name]);
    return { ...settings, spinnerList: [{ ...list, settings: { ...before, [name]: this.#made } }] };
  }

  #pick<Value>(values: readonly Value[]): Value | undefined {
    return values[Math.floor(this.#random() * values.length)];
  }
}

interface Computer {
  record: EngagementRecord;
  windows: { id: number; settings: AppSettings }[];
  clockError: number;
  /** The cloud's settings, as the current upload has read them. */
  read?: AppSettings;
}

interface Item {
  title: string;
  /** That of the list's style. */
  color?: number;
}

const first = ['Ada', 'Ben', 'Ada', 'constructor', 'Cy\nDee', '__proto__'].map((title) => ({ title }));
const start: AppSettings = {
  spinnerList: [
    { id: 1, list_name: '7b', last_modified_date: 2, settings: { sound: 'none', repeat: false }, list_value: first },
  ],
};

const listIn = ({ spinnerList }: AppSettings): DatedList => spinnerList![0]!;
const titlesOf = (items: unknown) => (items as Item[]).map(({ title }) => title);
