export const PluginTimeouts = {
  /** How long a plugin waits for the hub's channel. */
  CHANNEL_READY: 5000,
  /** How long a plugin waits for the hub's reply whether it has the counterpart. */
  VERSION_HANDSHAKE: 2000,
} as const;
