const pattern = 'xxxxxxxx-xxxx-4xxx-xxxx-xxxxxxxxxxxx';

export interface DeviceTraits {
  userAgent: string;
  maxTouchPoints: number;
  screen: { height: number; width: number; pixelDepth: number };
  /** Minutes from local time to UTC. */
  timezoneOffset: number;
}

/** The same for one browser on one device, as long as its screen and its time zone stay. */
export function getDeviceId(traits: DeviceTraits = ownTraits()): string {
  const { userAgent, maxTouchPoints, screen, timezoneOffset } = traits;
  const [firstWord = ''] = userAgent.split(' ');
  const [firstComment = ''] = /\([^)]*\)/.exec(userAgent) ?? [];
  const seed = [
    `${firstWord}${firstComment}`.replace(/\D/g, ''),
    maxTouchPoints,
    ...[screen.height, screen.width, screen.pixelDepth].filter(Boolean),
    timezoneOffset,
  ]
    .join('')
    .replace('-', '');
  return pattern.replace(/x/g, (_, place: number) => seed[place % seed.length]!);
}

function ownTraits(): DeviceTraits {
  const { userAgent, maxTouchPoints } = navigator;
  return { userAgent, maxTouchPoints, screen, timezoneOffset: new Date().getTimezoneOffset() };
}
