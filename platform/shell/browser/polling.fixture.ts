import { expect, vi } from 'vitest';

// Long enough for a busy machine.
vi.setConfig({ testTimeout: 60_000 });

/** Polls a value until the expectation holds. */
export const eventually = <Seen>(look: () => Seen) => expect.poll(look, { timeout: 15_000 });
