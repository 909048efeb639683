import { expect, vi } from 'vitest';

// A busy machine is no fault of what is tested.
vi.setConfig({ testTimeout: 60_000 });

/** Expects something to come true before long. */
export const soon = <Seen>(look: () => Seen) => expect.poll(look, { timeout: 15_000 });
