/** The apps whose windows store their settings in the engagement record. */
export type MicroAppName = 'Spinner' | 'Timer';

interface MicroAppKeys {
  /** The record's key for the settings of open windows. */
  windows: 'spinner' | 'timer';
  /** The record's key for the signed-in teacher's copy. */
  copy: 'spinnerLocalOnly' | 'timerLocalOnly';
  /** The id under which the cloud stores the teacher's settings. */
  applicationId: string;
}

export const microApps: Readonly<Record<MicroAppName, Readonly<MicroAppKeys>>> = {
  Spinner: { windows: 'spinner', copy: 'spinnerLocalOnly', applicationId: 'vov.eruduzuvarira.veruvav' },
  Timer: { windows: 'timer', copy: 'timerLocalOnly', applicationId: 'zed.orizoruvadize.zevud' },
};

export function isMicroAppName(text: string): text is MicroAppName {
  return Object.hasOwn(microApps, text);
}
