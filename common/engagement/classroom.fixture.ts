import { type AppSettings, type DatedList, dateOfChange } from './app-settings.ts';
import {
  copyOf,
  type EngagementRecord,
  forCloud,
  forUser,
  mergeWithCloud,
  shownRecord,
  withCopy,
  withoutWindows,
  withWrite,
} from './engagement-record.ts';

/** Two teachers with two computers between them, whose every step a seed decides. */
export class Classroom {
  readonly #random: () => number;
  readonly #cloud = new Map<string, AppSettings>();
  readonly #computers = [new Computer(), new Computer()];
  /** What was done to each list, in the order in which it was done. */
  readonly #changes = new Map<string, Change[]>();
  readonly #faults: string[] = [];
  #time = 1_700_000_000_000;
  #steps = 0;

  constructor(seed: number) {
    this.#random = randomFrom(seed);
  }

  run(steps: number): void {
    for (let step = 0; step < steps; step += 1) {
      this.#time += 1 + Math.floor(this.#random() * 60_000);
      this.#act(this.#pick(this.#computers));
    }
  }

  /** Everybody signs in everywhere once more, with a connection. Then says what was lost, came back or went astray. */
  findFaults(): string[] {
    for (const computer of this.#computers) {
      this.#crash(computer);
      computer.isOnline = true;
    }
    for (const user of [...users, ...users]) {
      for (const computer of this.#computers) {
        this.#signIn(computer, user);
        this.#finishUpload(computer, this.#startUpload(computer));
      }
    }
    const faults = [...this.#faults, ...users.flatMap((user) => this.#faultsOf(user))];
    for (const [index, computer] of this.#computers.entries()) {
      for (const user of users) {
        this.#signIn(computer, user);
        const shown = listsOf(shownRecord(computer.record).spinnerLocalOnly);
        if (!isSame(shown, listsOf(this.#cloud.get(user))))
          faults.push(`computer ${index} shows ${user} something else`);
      }
    }
    return faults;
  }

  #faultsOf(user: string): string[] {
    const lists = listsOf(this.#cloud.get(user));
    const strangers = lists
      .filter((list) => list.owner !== user)
      .map((list) => `${user} has ${list.owner}'s ${list.id}`);
    const wrong = [...this.#changes.entries()].flatMap(([key, changes]) => {
      if (!key.startsWith(user)) return [];
      const outdated = new Set(changes.map(({ before }) => before));
      const id = Number(key.split(' ')[1]);
      const version = lists.find((list) => list.id === id)?.version as number | undefined;
      if (version !== undefined) return outdated.has(version) ? [`${key}: an old state is back`] : [];
      return changes.some((change) => change.isDeletion && !outdated.has(change.version)) ? [] : [`${key} is lost`];
    });
    const unused = lists.filter((list) => list.list_name === 'default' && list.version === undefined);
    return [...strangers, ...wrong, ...(unused.length > 3 ? [`${user} has the default lists twice`] : [])];
  }

  #act(computer: Computer): void {
    const { windows, user } = computer;
    const actions: (() => void)[] = [
      () => user && windows.length < 4 && this.#open(computer),
      () => windows.length > 0 && this.#change(computer, this.#pick(windows)),
      () => windows.length > 0 && this.#change(computer, this.#pick(windows)),
      () => windows.length > 0 && this.#close(computer, this.#pick(windows)),
      () => this.#continueUpload(computer),
      () => this.#continueUpload(computer),
      () => this.#random() < 0.3 && this.#crash(computer),
      () => {
        computer.isOnline = !computer.isOnline;
      },
      () => {
        computer.clockError = Math.round((this.#random() - 0.5) * 7_200_000);
      },
      () => this.#random() < 0.4 && this.#signIn(computer, this.#random() < 0.3 ? '' : this.#pick(users)),
    ];
    this.#pick(actions)();
  }

  /** As the Spinner finds its settings: its own entry, its opener's, the cloud's, the copy, or new ones. */
  #open(computer: Computer): void {
    const { windows } = computer;
    const opener = windows.length > 0 ? this.#pick(windows) : undefined;
    const user = opener?.user ?? computer.user;
    if (windows.length === 0) {
      computer.record = withoutWindows(forUser(computer.record, user), 'Spinner');
      if (computer.isOnline) this.#finishUpload(computer, this.#startUpload(computer));
    }
    computer.lastWindowId += 1;
    const id = computer.lastWindowId;
    const record = shownRecord(computer.record);
    let settings = record.spinner?.[id] ?? opener?.settings;
    if (!settings && computer.isOnline && user === computer.user) {
      settings = this.#cloud.get(user);
      if (!settings) {
        settings = this.#defaults(computer);
        this.#cloud.set(user, structuredClone({ ...settings, _createdTime: settings._updatedTime }));
      }
    }
    settings ??= record.spinnerLocalOnly ?? this.#defaults(computer);
    const copy = opener ? undefined : record.spinnerLocalOnly;
    if (copy && !isSame(listsOf(settings), listsOf(copy)))
      this.#faults.push(`${user}'s first window shows an old state`);
    windows.push({ id, user, settings: structuredClone(settings), isLocalOnly: !computer.isOnline });
  }

  #change(computer: Computer, window: Window): void {
    const now = this.#time + computer.clockError;
    const living = listsOf(window.settings);
    const chosen = living.length > 0 ? this.#pick(living) : undefined;
    const kind = this.#random();
    let lists = [...(window.settings.spinnerList ?? [])];
    if (!chosen || kind < 0.3) lists.push(this.#changed(window, { id: this.#newId(now), list_name: 'new' }, now));
    else if (kind < 0.4) lists = lists.map((list) => (list === chosen ? { ...list, last_accessed_date: now } : list));
    else {
      const next = { ...chosen, ...(kind > 0.8 && { is_deleted: true }) };
      lists = lists.map((list) => (list === chosen ? this.#changed(window, next, now) : list));
    }
    window.settings = { ...window.settings, spinnerList: lists, _updatedTime: now };
    const sent = window.isLocalOnly
      ? { spinnerLocalOnly: window.settings }
      : // As older pages do: the whole map, with what this window once read of the others.
        { spinner: { ...window.seen, [window.id]: window.settings } };
    window.seen ??= computer.record.spinner;
    computer.record = forUser(computer.record, computer.user);
    const app = { app: 'Spinner', id: window.id, userId: window.user } as const;
    computer.record = withWrite(computer.record, structuredClone(sent), app);
  }

  #changed(window: Window, list: DatedList, now: number): DatedList {
    this.#steps += 1;
    const key = `${window.user} ${list.id}`;
    const change = { version: this.#steps, before: list.version as number, isDeletion: list.is_deleted === true };
    this.#changes.set(key, [...(this.#changes.get(key) ?? []), change]);
    const last_modified_date = dateOfChange(list.last_modified_date ?? list.id, now);
    return { ...list, owner: window.user, version: this.#steps, last_accessed_date: now, last_modified_date };
  }

  #close(computer: Computer, window: Window): void {
    computer.windows.splice(computer.windows.indexOf(window), 1);
    if (computer.windows.length === 0) computer.record = withoutWindows(computer.record, 'Spinner');
  }

  #crash(computer: Computer): void {
    computer.windows = [];
    computer.lastWindowId = 0;
    computer.upload = undefined;
  }

  /** Windows outlive a sign-out by a moment, and may still write. */
  #signIn(computer: Computer, user: string): void {
    if (computer.user === user) return;
    computer.user = user;
    computer.record = forUser(computer.record, user);
    if (this.#random() < 0.5) computer.windows = [];
    for (const window of computer.windows) window.isLocalOnly = true;
  }

  #continueUpload(computer: Computer): void {
    if (computer.upload) this.#finishUpload(computer, computer.upload);
    else if (computer.isOnline && computer.user) computer.upload = this.#startUpload(computer);
  }

  #startUpload({ user }: Computer): Upload {
    return { user, cloud: structuredClone(this.#cloud.get(user)) };
  }

  #finishUpload(computer: Computer, { user, cloud }: Upload): void {
    computer.upload = undefined;
    const copy = copyOf(computer.record, 'Spinner', user);
    if (!computer.isOnline || computer.user !== user || !(copy ?? cloud)) return;
    const merged = copy ? mergeWithCloud('Spinner', cloud, copy) : cloud!;
    computer.record = withCopy(computer.record, 'Spinner', user, merged);
    this.#cloud.set(user, structuredClone(forCloud('Spinner', merged)));
  }

  #defaults({ user, clockError }: Computer): AppSettings {
    const now = this.#time + clockError;
    const spinnerList = [0, 1, 2].map((): DatedList => {
      const id = this.#newId(now);
      return { id, list_name: 'default', owner: user, last_accessed_date: id, last_modified_date: id };
    });
    return { spinnerList, _updatedTime: now };
  }

  /** Ids are times; two lists never share one here. */
  #newId(now: number): number {
    this.#steps += 1;
    return now + this.#steps / 10_000;
  }

  #pick<Value>(values: readonly Value[]): Value {
    return values[Math.floor(this.#random() * values.length)]!;
  }
}

const users = ['Ada', 'Ben'];

class Computer {
  record: EngagementRecord = {};
  windows: Window[] = [];
  user = '';
  isOnline = true;
  /** Milliseconds by which the clock is wrong. */
  clockError = 0;
  lastWindowId = 0;
  upload: Upload | undefined;
}

interface Window {
  id: number;
  user: string;
  settings: AppSettings;
  isLocalOnly: boolean;
  seen?: EngagementRecord['spinner'];
}

/** What an upload has read so far. */
interface Upload {
  user: string;
  cloud: AppSettings | undefined;
}

interface Change {
  version: number;
  before: number | undefined;
  isDeletion: boolean;
}

function listsOf(settings: AppSettings | undefined): DatedList[] {
  return (settings?.spinnerList ?? []).filter((list) => !list.is_deleted);
}

function isSame(one: readonly DatedList[], other: readonly DatedList[]): boolean {
  const versions = (lists: readonly DatedList[]) =>
    JSON.stringify(lists.map(({ id, version }) => [id, version]).sort());
  return versions(one) === versions(other);
}

/** The same numbers between 0 and 1 for the same seed. */
function randomFrom(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4_294_967_296;
  };
}
