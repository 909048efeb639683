/*
 * Plays random steps on a model of two browsers that share nothing but a cloud, which is a plain
 * map. The steps use real AccountRecord objects, while the model keeps its own account of the
 * lists that each teacher must end up with. Lock callbacks wait in a queue until a step lets them
 * run, so other tabs can act in between. Call `run` first, then `find`, which brings everything
 * together and returns both sides for comparison.
 */
import type { AppSettings } from '#common';
import type { MicroApp } from '../micro-app.ts';
import { AccountRecord } from './account-record.ts';
import { memoryStorage } from './memory-storage.ts';

/**
 * The cast is enough because AccountRecord reads only the app's name.
 */
export const app = { name: 'Spinner' } as MicroApp<AppSettings>;
const users = ['Ada', 'Ben'];

/** Simulates two teachers with two browsers, in which tabs open and close. The seed determines every step. */
export class Browsers {
  readonly #random: () => number;
  readonly #browsers = [new Browser(), new Browser()];
  readonly #cloud = new Map<string, AppSettings>();
  /** Ids of the lists that must exist at the end, with their owners. */
  readonly #lists = new Map<number, string>();
  #lastList = 0;

  constructor(random: () => number) {
    this.#random = random;
  }

  async run(steps: number): Promise<void> {
    for (let step = 0; step < steps; step += 1) await this.#act(this.#pick(this.#browsers));
  }

  /** Signs everybody in everywhere, then returns the lists that each teacher has and those that she should have. */
  async find(): Promise<{ found: object; expected: object }> {
    // The second round lets the first browser meet what the second one has uploaded, so that a
    // deleted list that comes back would show up.
    for (const user of [...users, ...users]) for (const browser of this.#browsers) await this.#signIn(browser, user);
    // Lists marked as deleted aren't filtered out, so one that is still in the cloud counts as a
    // difference. Sorting matches the expected ids, which ascend because the map keeps the order
    // of creation.
    const found = users.map((user) => [user, idsOf(this.#cloud.get(user)).sort((one, other) => one - other)]);
    const expected = users.map((user) => [
      user,
      [...this.#lists].filter(([, owner]) => owner === user).map(([id]) => id),
    ]);
    return { found, expected };
  }

  async #act(browser: Browser): Promise<void> {
    // One number selects the step, and a step that isn't possible falls through to a later one.
    // With 0.1 and four open tabs, for example, no tab opens and an existing one is changed
    // instead.
    const kind = this.#random();
    const tab = browser.tabs.length > 0 ? this.#pick(browser.tabs) : undefined;
    if (kind < 0.2 && browser.user && browser.tabs.length < 4) await this.#open(browser);
    else if (kind < 0.6 && tab) this.#change(tab);
    // Closing a tab cancels everything that it was waiting for.
    else if (kind < 0.7 && tab) browser.close(tab);
    else if (kind < 0.8) await this.#meet(browser);
    else if (kind < 0.85) await this.#signIn(browser, this.#pick(users));
    else if (kind < 0.9) await this.#signOut(browser);
    else await browser.locks.next();
  }

  async #open(browser: Browser): Promise<void> {
    const tab = browser.newTab();
    const copy = await browser.locks.after(tab.record.open(browser.user));
    tab.settings = copy ?? { spinnerList: [] };
    tab.record.start(browser.user, tab.settings);
    tab.user = browser.user;
  }

  /** Changes a random list of the tab. */
  #change(tab: Tab): void {
    const { spinnerList = [] } = tab.settings;
    const living = spinnerList.filter((list) => !list.is_deleted);
    // About three in ten changes delete a list if the tab has one; the others add a list.
    const chosen = living.length > 0 && this.#random() < 0.3 ? this.#pick(living) : undefined;
    if (chosen) this.#lists.delete(chosen.id);
    else {
      this.#lastList += 1;
      this.#lists.set(this.#lastList, tab.user);
    }
    // A deleted list stays in the array with a mark, since a missing one would look like a list
    // that this tab has never seen.
    const lists = chosen
      ? spinnerList.map((list) => (list === chosen ? { ...list, is_deleted: true } : list))
      : [...spinnerList, { id: this.#lastList, list_name: 'list', last_modified_date: this.#lastList + 1 }];
    tab.record.update({ spinnerList: lists });
    // Reads the settings back, because `update` keeps the result of `datedChange` and not the
    // object that it was given.
    tab.settings = tab.record.shown!;
  }

  async #meet(browser: Browser): Promise<void> {
    const { user } = browser;
    if (!user) return;
    // A new record has no entry of its own, so it merges only what the tabs have put into the
    // storage.
    const record = browser.newRecord();
    const met = await browser.locks.after(record.mergeCloud(user, this.#cloud.get(user)));
    if (!met) return;
    if (met.upload) this.#cloud.set(user, met.upload);
    await browser.locks.after(record.noteSent(user, met.unsent));
  }

  async #signIn(browser: Browser, user: string): Promise<void> {
    browser.user = user;
    await browser.locks.after(browser.newRecord().open(user));
    await this.#meet(browser);
  }

  /** Signs out, with or without a connection to the cloud. */
  async #signOut(browser: Browser): Promise<void> {
    const { user } = browser;
    if (!user) return;
    // Offline, the settings stay in the browser. In both cases the open tabs remain and can go on
    // changing lists.
    const isOnline = this.#random() < 0.5;
    if (isOnline) await this.#meet(browser);
    const record = browser.newRecord();
    await browser.locks.after(isOnline ? record.forget(user) : record.close());
    browser.user = '';
  }

  /**
   * Needs a nonempty array and random numbers from 0 up to but not including 1: with four values,
   * 0.99 gives index 3.
   */
  #pick<Value>(values: readonly Value[]): Value {
    return values[Math.floor(this.#random() * values.length)]!;
  }
}

interface Tab {
  readonly record: AccountRecord<AppSettings>;
  settings: AppSettings;
  /**
   * The teacher for whom the tab was opened. A later sign-in in the browser doesn't change it, so
   * new lists still count as hers.
   */
  user: string;
}

class Browser {
  readonly storage = memoryStorage();
  readonly locks = new Locks();
  readonly tabs: Tab[] = [];
  user = '';

  newRecord(windowId = 0): AccountRecord<AppSettings> {
    return new AccountRecord(app, windowId, { storage: this.storage, locks: this.locks as unknown as LockManager });
  }

  /** Opens a tab with the smallest free number. */
  newTab(): Tab {
    const taken = this.tabs.map(({ record }) => record.windowId);
    // A free number exists because a tab is opened only while there are fewer than four. A new tab
    // may thus reuse the storage key of a closed one whose changes are still waiting there.
    const number = [1, 2, 3, 4].find((one) => !taken.includes(one))!;
    const tab = { record: this.newRecord(number), settings: {}, user: '' };
    this.tabs.push(tab);
    return tab;
  }

  close(tab: Tab): void {
    this.tabs.splice(this.tabs.indexOf(tab), 1);
    // Drops the waiting callbacks of the whole browser, and their promises never settle. The
    // entries in the storage remain for the next change to merge.
    this.locks.forget();
  }
}

/** Locks whose callbacks run only when the test allows it. */
class Locks {
  #waiting: (() => void)[] = [];

  request<Result>(_: string, work: () => Result): Promise<Result> {
    // The name is ignored, as each browser has its own queue. An error in the work comes out of
    // `next` and doesn't reject the promise.
    return new Promise((resolve) => this.#waiting.push(() => resolve(work())));
  }

  next(): void {
    this.#waiting.shift()?.();
  }

  /**
   * The work has already queued its request when this starts, behind the older ones, so the loop
   * runs them all in order. Work that asks for the lock again after waiting would hang here.
   */
  async after<Result>(work: Promise<Result>): Promise<Result> {
    while (this.#waiting.length > 0) this.next();
    return work;
  }

  forget(): void {
    this.#waiting = [];
  }
}

function idsOf(settings: AppSettings | undefined): number[] {
  return (settings?.spinnerList ?? []).map(({ id }) => id);
}
