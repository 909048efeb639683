/** What the type of a widget may grant it. */
export const RemotesCapability = {
  Session: 'remotes.session',
  Host: 'remotes.host',
  Join: 'remotes.join',
} as const;
