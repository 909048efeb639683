/** In milliseconds. */
export const PluginTimeouts = {
  /** How long a plugin waits for the hub's channel. */
  CHANNEL_READY: 5000,
  /** How long it waits to hear whether the hub has its counterpart. */
  VERSION_HANDSHAKE: 2000,
} as const;
