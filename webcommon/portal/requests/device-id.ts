const pattern = 'xxxxxxxx-xxxx-4xxx-xxxx-xxxxxxxxxxxx';

export interface DeviceTraits {
  userAgent: string;
  maxTouchPoints: number;
  screen: { height: number; width: number; pixelDepth: number };
  /** Difference between UTC and local time in minutes. */
  timezoneOffset: number;
}

/** An id for this browser and device. It stays the same until the screen or the time zone changes. */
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
