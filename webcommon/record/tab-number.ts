export interface TabNumber {
  /** Unique among the open tabs. Reused after the tab has closed. */
  readonly number: number;
  /** No other tab of the app is open. */
  readonly isAlone: boolean;
}

/** Reserves the smallest free tab number. The browser releases it even if the tab crashes. */
export async function takeTabNumber(app: string): Promise<TabNumber> {
  const prefix = `${app} tab `;
  for (let number = 1; ; number += 1) {
    const isTaken = await new Promise<boolean>((resolve, reject) => {
      const hold = (lock: Lock | null) => {
        resolve(lock === null);
        return lock ? new Promise(() => {}) : undefined;
      };
      navigator.locks.request(`${prefix}${number}`, { ifAvailable: true }, hold).catch(reject);
    });
    if (isTaken) continue;
    const { held = [] } = await navigator.locks.query();
    const tabs = held.filter(({ name }) => name?.startsWith(prefix));
    return { number, isAlone: tabs.length === 1 };
  }
}
