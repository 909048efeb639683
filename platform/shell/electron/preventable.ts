import type { Preventable } from '#platform/shell';

/** An event of the system as the suite holds it back. */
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
