import type { BrokeredHosting } from './connection-broker.ts';

/** A hosted session that was arranged by a broker. */
export interface KeptBrokered {
  mayReclaim(): boolean;
  /** Tells the broker that the session has ended, but only once. */
  end(): void;
}

export function keepBrokered(brokered: BrokeredHosting): KeptBrokered {
  let ended = false;
  return {
    mayReclaim: () => brokered.mayReclaim?.() === true,
    end() {
      if (ended) return;
      ended = true;
      void attempt('widget-remote: connection broker close hook failed', () => brokered.close?.());
    },
  };
}

export async function attempt(complaint: string, action: () => unknown): Promise<void> {
  try {
    await action();
  } catch (error) {
    console.error(complaint, error);
  }
}
