import { type Display, shell } from '#platform/shell';

/** Prefixes of the classroom panels' labels. */
const panelLabels = ['Stellivo', 'SV40-', 'SVMX-', 'SV20', 'SVNE'];

/** Chooses the display for the suite's windows: the panel, if one is attached. */
export class DisplayTargeting {
  static readonly #instance = new DisplayTargeting();

  /** Index in the shell's display list. */
  currentDisplayIndex = 0;

  static getInstance(): DisplayTargeting {
    return DisplayTargeting.#instance;
  }

  /**
   * Chooses the display again. This never happens automatically: a caller that needs the current choice must call this
   * first.
   */
  updateTargetDisplayId(): void {
    const { displays } = shell();
    this.currentDisplayIndex = chooseTarget(displays.all(), displays.primary().id);
  }

  getCurrentDisplay(): Display {
    const { displays } = shell();
    return displays.all()[this.currentDisplayIndex] ?? displays.primary();
  }
}

/** Returns the panel, or else the display after the primary one, which the teacher needs for herself. */
export function chooseTarget(displays: readonly Display[], primaryId: number): number {
  if (displays.length === 1) return 0;
  const panel = displays.findIndex(isStellivo);
  if (panel >= 0) return panel;
  return (displays.findIndex(({ id }) => id === primaryId) + 1) % displays.length;
}

function isStellivo({ label }: Display): boolean {
  return panelLabels.some((prefix) => label.startsWith(prefix));
}
