/** The controls that the keyboard reaches, by the ids of their elements. */
export const TimerElementIds = {
  play: 'play-icon-button',
  pause: 'pause-icon-button',
  reset: 'reset-icon-button',
  hoursUp: 'hrs_uparrow',
  hoursDown: 'hrs_downarrow',
  minutesUp: 'mins_uparrow',
  minutesDown: 'mins_downarrow',
  secondsUp: 'sec_uparrow',
  secondsDown: 'sec_downarrow',
  hoursDigits: 'hours-timer',
  minutesDigits: 'minutes-timer',
  secondsDigits: 'seconds-timer',
  /** The minute at the top of the analog dial. */
  dialTop: '60s',
} as const;
