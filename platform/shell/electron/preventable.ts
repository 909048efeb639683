import type { Preventable } from '#platform/shell';

/** Adapts an Electron event to the suite's interface. */
export function preventable(event: { preventDefault(): void }): Preventable {
  let prevented = false;
  return {
    get prevented() {
      return prevented;
    },
    prevent() {
      prevented = true;
      event.preventDefault();
    },
  };
}
