import { type Display, shell } from '#platform/shell';

/** How the labels of the classroom panels begin. */
const panelLabels = ['Stellivo', 'SV40-', 'SVMX-', 'SV20', 'SVNE'];

/** Decides which display the suite's windows belong on: the panel, when one is attached. */
export class DisplayTargeting {
  static readonly #instance = new DisplayTargeting();

  /** An index into the shell's display list. */
  currentDisplayIndex = 0;

  static getInstance(): DisplayTargeting {
    return DisplayTargeting.#instance;
  }

  /** Chooses anew. Nobody does it implicitly: whoever needs a fresh choice asks for it first. */
  updateTargetDisplayId(): void {
    const { displays } = shell();
    this.currentDisplayIndex = chooseTarget(displays.all(), displays.primary().id);
  }

  getCurrentDisplay(): Display {
    const { displays } = shell();
    return displays.all()[this.currentDisplayIndex] ?? displays.primary();
  }
}

/** The panel, else the display after the primary one: the teacher keeps the primary one for herself. */
export function chooseTarget(displays: readonly Display[], primaryId: number): number {
  if (displays.length === 1) return 0;
  const panel = displays.findIndex(isStellivo);
  if (panel >= 0) return panel;
  return (displays.findIndex(({ id }) => id === primaryId) + 1) % displays.length;
}

function isStellivo({ label }: Display): boolean {
  return panelLabels.some((prefix) => label.startsWith(prefix));
}
