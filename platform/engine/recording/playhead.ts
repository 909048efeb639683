import type { Timeline } from './timeline.ts';

/** Playback speed at a frame, when the whole recording plays at `rate`. */
export function paceAt({ rates }: Timeline, frame: number, rate: number): number {
  const stretch = rates.find((each) => frame >= each.frame && frame < each.frame + each.duration);
  return rate * (stretch?.rate ?? 1);
}

/** The playhead's frame after some time, including stretches that play faster. */
export function advance(timeline: Timeline, frame: number, seconds: number, rate: number): number {
  let at = frame;
  let left = seconds * timeline.framesPerSecond;
  while (left > 0 && at < timeline.framesCount) {
    const pace = paceAt(timeline, at, rate);
    const until = nextBorder(timeline, at);
    if ((until - at) / pace >= left) return at + left * pace;
    left -= (until - at) / pace;
    at = until;
  }
  return at;
}

/** The next frame at which the speed can change. */
function nextBorder({ rates, framesCount }: Timeline, frame: number): number {
  const borders = rates.flatMap((stretch) => [stretch.frame, stretch.frame + stretch.duration]);
  return borders.reduce((next, border) => (border > frame && border < next ? border : next), framesCount);
}
