/** The apps whose windows keep their settings in the engagement record, as windows, channels and frames name them. */
export type MicroAppName = 'Spinner' | 'Timer';

interface MicroAppKeys {
  /** The record's key for what the open windows show. */
  windows: 'spinner' | 'timer';
  /** The record's key for the signed-in teacher's copy. */
  copy: 'spinnerLocalOnly' | 'timerLocalOnly';
  /** Under which the cloud keeps the teacher's settings. */
  applicationId: string;
}

export const microApps: Readonly<Record<MicroAppName, Readonly<MicroAppKeys>>> = {
  Spinner: { windows: 'spinner', copy: 'spinnerLocalOnly', applicationId: 'vov.eruduzuvarira.veruvav' },
  Timer: { windows: 'timer', copy: 'timerLocalOnly', applicationId: 'zed.orizoruvadize.zevud' },
};

export function isMicroAppName(text: string): text is MicroAppName {
  return Object.hasOwn(microApps, text);
}
