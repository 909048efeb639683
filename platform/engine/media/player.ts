/** What makes one sound heard or one film seen. Times are in seconds, and volumes go from 0 to 1. */
export interface Player {
  readonly isPlaying: boolean;
  /** 0 as long as it isn't known. */
  readonly duration: number;
  time: number;
  volume: number;
  /** So many times as fast as usual. */
  rate: number;
  isLooping: boolean;
  /** What a film shows now; nothing as long as it has no picture. */
  readonly picture: CanvasImageSource | undefined;
  play(): void;
  pause(): void;
  release(): void;
}

/** What players tell of themselves. */
export interface PlayerEvents {
  /** It is somewhere else in its file, or knows more of it. */
  moved(): void;
  ended(): void;
  /** It shows another picture. */
  painted(): void;
  failed(error: unknown): void;
}
