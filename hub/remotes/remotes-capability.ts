/** Capabilities for sessions, which a widget gets from its type. */
export const RemotesCapability = {
  Session: 'remotes.session',
  Host: 'remotes.host',
  Join: 'remotes.join',
} as const;
