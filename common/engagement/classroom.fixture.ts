/*
 * Plays random use of the Spinner on two simulated computers with a shared cloud, and checks that
 * the merging rules keep what the teachers did. A step advances the common time and runs one
 * action on one computer, which passes its data through the record functions and `planSync`.
 * Beside that data, the class keeps its own account of changed lists, names and replaced settings.
 * `findFaults` syncs both computers and compares the result with this account; it changes their
 * state, so it belongs after `run`.
 */
import { type AppSettings, type DatedList, dateOfChange } from './app-settings.ts';
import {
  copyOf,
  datedChange,
  type EngagementRecord,
  forUser,
  shownRecord,
  withCopy,
  withoutWindows,
  withWrite,
} from './engagement-record.ts';
import { planSync } from './plan-sync.ts';
import { randomFrom } from './random.fixture.ts';

/**
 * Simulates two teachers who use two computers, with random steps from a seed. For every fourth seed, one teacher also
 * uses an old program that doesn't store dates.
 */
export class Classroom {
  readonly #random: () => number;
  readonly #cloud = new Map<string, AppSettings>();
  readonly #computers = [new Computer(), new Computer()];
  /** The changes to each list, in order. */
  readonly #changes = new Map<string, Change[]>();
  /** The names that were added to lists, and the setting values that were replaced. Neither are ever reused. */
  readonly #pupils = new Map<string, Pupil>();
  readonly #replaced = new Set<unknown>();
  readonly #faults: string[] = [];
  readonly #backups: EngagementRecord[] = [];
  readonly #hasOldProgram: boolean;
  #time = 1_700_000_000_000;
  /**
   * Source of unique numbers: a version, a pupil's name, a new setting value and an id's fraction
   * each take the next one.
   */
  #steps = 0;

  constructor(seed: number) {
    this.#random = randomFrom(seed);
    this.#hasOldProgram = seed % 4 === 0;
  }

  run(steps: number): void {
    for (let step = 0; step < steps; step += 1) {
      this.#time += 1 + Math.floor(this.#random() * 60_000);
      this.#act(this.#pick(this.#computers));
    }
  }

  /** Signs everybody in again on both computers, with a connection, and returns what was lost, restored or mixed up. */
  findFaults(): string[] {
    for (const computer of this.#computers) {
      this.#crash(computer);
      computer.isOnline = true;
    }
    // Two rounds are needed. In the first, computer 0 syncs before computer 1 has uploaded its
    // changes; in the second, it receives them from the cloud.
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
      // A version that another change started from is outdated. With the changes 5 (before: none)
      // and 9 (before: 5), a cloud that has 5 shows an old state. If two windows both change 5,
      // into 8 and 9, either may remain.
      const outdated = new Set(changes.map(({ before }) => before));
      const id = Number(key.split(' ')[1]);
      const version = lists.find((list) => list.id === id)?.version as number | undefined;
      if (version !== undefined) return outdated.has(version) ? [`${key}: an old state is back`] : [];
      // A missing list is accepted only if it was deleted and no later change started from that
      // deletion's version.
      return changes.some((change) => change.isDeletion && !outdated.has(change.version)) ? [] : [`${key} is lost`];
    });
    const inside = lists.flatMap((list) => this.#faultsIn(user, list));
    // `#defaults` makes three lists at a time, and a change gives a list its version. More than
    // three without one therefore come from two sets.
    const unused = lists.filter((list) => list.list_name === 'default' && list.version === undefined);
    return [...strangers, ...wrong, ...inside, ...(unused.length > 3 ? [`${user} has the default lists twice`] : [])];
  }

  /** Skips deleted lists: one that was deleted in one window and changed in another is restored as it is there. */
  #faultsIn(user: string, list: DatedList): string[] {
    const key = `${user} ${list.id}`;
    if (this.#changes.get(key)?.some(({ isDeletion }) => isDeletion)) return [];
    const there = new Set(titlesOf(list));
    const pupils = [...this.#pupils].filter(([, pupil]) => pupil.list === key);
    const lost = pupils.filter(([name, { isRemoved }]) => !isRemoved && !there.has(name));
    // An old program stores no dates for removed names, so they may come back.
    const back = this.#hasOldProgram ? [] : pupils.filter(([name, { isRemoved }]) => isRemoved && there.has(name));
    const settings = Object.values(list.settings as object).filter((value) => this.#replaced.has(value));
    return [
      ...lost.map(([name]) => `${key} has lost ${name}`),
      ...back.map(([name]) => `${name} is back in ${key}`),
      ...(this.#hasOldProgram ? [] : settings.map((value) => `the setting ${value} is back in ${key}`)),
      ...(there.size < titlesOf(list).length ? [`${key} has a name twice`] : []),
    ];
  }

  #act(computer: Computer): void {
    const { windows, user } = computer;
    // One of 16 entries is drawn, so a change comes up in 6 of 16 cases. An entry whose condition
    // fails does nothing, and only time passes. An upload takes two steps, so other actions can
    // fall between its read and its write.
    const actions: (() => void)[] = [
      () => user && windows.length < 4 && this.#open(computer),
      ...Array(6).fill(() => windows.length > 0 && this.#change(computer, this.#pick(windows))),
      () => windows.length > 0 && this.#close(computer, this.#pick(windows)),
      () => this.#continueUpload(computer),
      () => this.#continueUpload(computer),
      () => this.#random() < 0.3 && this.#crash(computer),
      () => this.#computers.every(({ upload }) => !upload) && this.#putBack(computer),
      () => {
        computer.isOnline = !computer.isOnline;
      },
      () => {
        computer.clockError = Math.round((this.#random() - 0.5) * 7_200_000);
      },
      () => this.#hasOldProgram && this.#changeInCloud(),
      () => this.#random() < 0.4 && this.#signIn(computer, this.#random() < 0.3 ? '' : this.#pick(users)),
    ];
    this.#pick(actions)();
  }

  /**
   * Opens a window as the Spinner does: with its own entry, a copy of the opener's settings, those of the cloud, or new
   * ones.
   */
  #open(computer: Computer): void {
    const { windows } = computer;
    const opener = windows.length > 0 ? this.#pick(windows) : undefined;
    const user = opener?.user ?? computer.user;
    // Ids start at 1 again after a crash, and the record may still hold settings under them, which
    // must go before the new window looks for its own entry. The sync here reads and writes at
    // once and discards an upload that was under way.
    if (windows.length === 0) {
      computer.record = withoutWindows(forUser(computer.record, user), 'Spinner');
      if (computer.isOnline) this.#finishUpload(computer, this.#startUpload(computer));
    }
    computer.lastWindowId += 1;
    const id = computer.lastWindowId;
    const record = shownRecord(computer.record);
    let settings = record.spinner?.[id] ?? (opener && { ...opener.settings, ...record.spinnerLocalOnly });
    if (!settings && computer.isOnline && user === computer.user) {
      settings = this.#cloud.get(user);
      if (!settings) {
        settings = this.#defaults(computer);
        // With `_createdTime` equal to `_updatedTime`, `dateOf` returns 0, which marks these
        // settings as defaults that nobody has changed.
        this.#cloud.set(user, structuredClone({ ...settings, _createdTime: settings._updatedTime }));
      }
    }
    settings ??= record.spinnerLocalOnly ?? this.#defaults(computer);
    // Checked at once, because later merges could hide that a window began with outdated lists.
    const copy = opener ? undefined : record.spinnerLocalOnly;
    if (copy && !isSame(listsOf(settings), listsOf(copy)))
      this.#faults.push(`${user}'s first window shows an old state`);
    windows.push({ id, user, settings: structuredClone(settings), isLocalOnly: !computer.isOnline });
  }

  #change(computer: Computer, window: Window): void {
    const now = this.#time + computer.clockError;
    const living = listsOf(window.settings);
    const chosen = living.length > 0 ? this.#pick(living) : undefined;
    // Below 0.15, or without any list, a new one is added; below 0.25 a list is only used; up to
    // 0.92 it is edited; above that it is deleted. Mere use gets no version and no entry in
    // `#changes`.
    const kind = this.#random();
    let lists = [...(window.settings.spinnerList ?? [])];
    if (!chosen || kind < 0.15) lists.push(this.#changed(window.user, this.#newList(window.user, now), now));
    else if (kind < 0.25) lists = lists.map((list) => (list === chosen ? { ...list, last_accessed_date: now } : list));
    else {
      const next = kind > 0.92 ? { ...chosen, is_deleted: true } : this.#edited(window.user, chosen);
      lists = lists.map((list) => (list === chosen ? this.#changed(window.user, next, now) : list));
    }
    // The dates are based on what this window showed before, not on the record, which may hold
    // changes that this window hasn't seen.
    window.settings = datedChange('Spinner', window.settings, { ...window.settings, spinnerList: lists }, now);
    const sent = window.isLocalOnly
      ? { spinnerLocalOnly: window.settings }
      : // Older pages send the settings of all windows, as they were when this one read them.
        { spinner: { ...window.seen, [window.id]: window.settings } };
    // Set after `sent` is built and before the write, and then kept. Later changes therefore send
    // outdated entries of other windows, which `withWrite` must ignore.
    window.seen ??= computer.record.spinner;
    computer.record = forUser(computer.record, computer.user);
    const app = { app: 'Spinner', id: window.id, userId: window.user } as const;
    computer.record = withWrite(computer.record, structuredClone(sent), app);
  }

  /** Adds or removes a pupil, or changes a setting. */
  #edited(user: string, list: DatedList): DatedList {
    // Below 0.4 a name is added, at any position including the end. Below 0.6 one is removed, but
    // only if there are more than five; otherwise the same draw changes a setting.
    const [kind, items] = [this.#random(), [...(list.list_value as { title: string }[])]];
    if (kind < 0.4) {
      const item = { title: this.#newPupil(`${user} ${list.id}`) };
      return { ...list, list_value: items.toSpliced(Math.floor(this.#random() * (items.length + 1)), 0, item) };
    }
    if (kind < 0.6 && items.length > 5) {
      const gone = this.#pick(items);
      const pupil = this.#pupils.get(gone.title);
      if (pupil) pupil.isRemoved = true;
      return { ...list, list_value: items.filter((item) => item !== gone) };
    }
    const name = this.#pick(['sound', 'spinDuration']);
    const settings = list.settings as Record<string, unknown>;
    // Only the old value is noted. If two windows replace 3, one by 8 and one by 9, either new
    // value may win.
    this.#replaced.add(settings[name]);
    this.#steps += 1;
    return { ...list, settings: { ...settings, [name]: this.#steps } };
  }

  #newPupil(list: string): string {
    this.#steps += 1;
    const name = `pupil ${this.#steps}`;
    this.#pupils.set(name, { list, isRemoved: false });
    return name;
  }

  #newList(user: string, now: number): DatedList {
    const id = this.#newId(now);
    const list_value = Array.from({ length: 5 }, () => ({ title: this.#newPupil(`${user} ${id}`) }));
    return { id, list_name: 'new', list_value, settings: { sound: -id, spinDuration: -id - 1 } };
  }

  /** Only while no upload is running: otherwise the last one to write would win. */
  #changeInCloud(): void {
    const user = this.#pick(users);
    const settings = this.#cloud.get(user);
    const living = listsOf(settings);
    if (living.length === 0 || this.#computers.some(({ upload }) => upload)) return;
    const chosen = this.#pick(living);
    // Made without `datedChange`, so the changed names and settings get no dates of their own.
    const changed = this.#changed(user, this.#edited(user, chosen), this.#time);
    const spinnerList = settings!.spinnerList!.map((list) => (list === chosen ? changed : list));
    this.#cloud.set(user, structuredClone({ ...settings, spinnerList, _updatedTime: this.#time }));
  }

  #changed(user: string, list: DatedList, now: number): DatedList {
    this.#steps += 1;
    const key = `${user} ${list.id}`;
    const change = { version: this.#steps, before: list.version as number, isDeletion: list.is_deleted === true };
    this.#changes.set(key, [...(this.#changes.get(key) ?? []), change]);
    // The date grows even if the clock is behind: after 5000, a clock at 4000 gives 5001.
    const last_modified_date = dateOfChange(list.last_modified_date ?? list.id, now);
    return { ...list, owner: user, version: this.#steps, last_accessed_date: now, last_modified_date };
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

  /** Replaces a computer's data by a copy of earlier data, or of the other computer's. The cloud has all of it. */
  #putBack(computer: Computer): void {
    this.#crash(computer);
    computer.isOnline = true;
    // The array is built before the first sign-in, so its last item is the teacher who was signed
    // in at the start and is again at the end. Both teachers' copies are uploaded on the way;
    // otherwise, replacing the record could lose changes that are nowhere else.
    for (const user of [...users, '', computer.user]) {
      this.#signIn(computer, user);
      if (user) this.#finishUpload(computer, this.#startUpload(computer));
    }
    this.#backups.push(computer.record);
    computer.record = forUser(this.#pick(this.#backups), computer.user);
  }

  /** Windows may stay open for a moment after a sign-out, and still write. */
  #signIn(computer: Computer, user: string): void {
    if (computer.user === user) return;
    computer.user = user;
    computer.record = forUser(computer.record, user);
    if (this.#random() < 0.5) computer.windows = [];
    // These windows now write under `spinnerLocalOnly`, and their changes still go to the teacher
    // who opened them.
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
    // Uses the cloud as it was when the upload started, but the copy as it is now, including
    // changes made in between.
    const plan = planSync('Spinner', cloud, copyOf(computer.record, 'Spinner', user));
    // Gives up without writing if the connection is gone or another teacher has signed in since
    // the start.
    if (!computer.isOnline || computer.user !== user || !plan) return;
    computer.record = withCopy(computer.record, 'Spinner', user, plan.copy);
    // If two uploads overlap, this may overwrite what the other computer has just written. That
    // has to come back from the other computer's copy at its next upload.
    if (plan.upload) this.#cloud.set(user, structuredClone(plan.upload));
  }

  #defaults({ user, clockError }: Computer): AppSettings {
    const now = this.#time + clockError;
    const spinnerList = [0, 1, 2].map((): DatedList => {
      const list = this.#newList(user, now);
      // Without `#changed`, these lists have no version and no entry in `#changes`, so dropping an
      // unused set isn't reported as a loss.
      return { ...list, list_name: 'default', owner: user, last_accessed_date: list.id, last_modified_date: list.id };
    });
    return { spinnerList, _updatedTime: now };
  }

  /** Ids are timestamps. In this simulation two lists never share one. */
  #newId(now: number): number {
    this.#steps += 1;
    // The fraction separates lists made in the same millisecond. Numbers of this size are about
    // 0.00024 apart, so a single step of 0.0001 could be rounded away; a new list takes at least
    // six steps, or 0.0006.
    return now + this.#steps / 10_000;
  }

  #pick<Value>(values: readonly Value[]): Value {
    // An empty array would give undefined in spite of the type, so callers check the length first.
    return values[Math.floor(this.#random() * values.length)]!;
  }
}

/**
 * The names must contain no space, because keys are split there, and neither may begin with the
 * other, because keys are matched by their start.
 */
const users = ['Ada', 'Ben'];

class Computer {
  record: EngagementRecord = {};
  windows: Window[] = [];
  user = '';
  isOnline = true;
  /** How far the clock is off. */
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

/** An upload between its read from the cloud and its write. */
interface Upload {
  user: string;
  cloud: AppSettings | undefined;
}

interface Pupil {
  /** The teacher and the list's id. */
  list: string;
  isRemoved: boolean;
}

interface Change {
  version: number;
  before: number | undefined;
  isDeletion: boolean;
}

function listsOf(settings: AppSettings | undefined): DatedList[] {
  return (settings?.spinnerList ?? []).filter((list) => !list.is_deleted);
}

function titlesOf({ list_value }: DatedList): string[] {
  return (list_value as { title: string }[]).map(({ title }) => title);
}

function isSame(one: readonly DatedList[], other: readonly DatedList[]): boolean {
  // Compares ids and versions, whatever the order of the lists. The pairs are sorted as text,
  // which is enough because both sides are sorted alike. The date of last use is ignored.
  const versions = (lists: readonly DatedList[]) =>
    JSON.stringify(lists.map(({ id, version }) => [id, version]).sort());
  return versions(one) === versions(other);
}
