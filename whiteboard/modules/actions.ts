import {
  type Action,
  ActionsNotification,
  black,
  DeleteDrawingsScope,
  type EngineColor,
  type EngineNotification,
  NotificationDomain,
  white,
} from '#platform/engine';
import { type EngineActionName, engineActionNames } from '../project-actions.ts';
import type { ProjectContext } from '../project-context.ts';
import { DomainModule } from './domain-module.ts';

/** The actions that have a current value, with the initial value for hosts. */
const initialValues = {
  toggleCameraIsFollowingZoom: false,
  toggleLockTransformation: false,
  toggleLockRotation: false,
  toggleLockScale: false,
  toggleLockHorizontal: false,
  toggleLockVertical: false,
  toggleShadowVisibility: false,
  toggleRotationSnapping: false,
  toggleBackground: false,
  dragACopy: false,
  setLink: '',
  setTextColor: black as EngineColor,
  setFillColor: white as EngineColor,
  setBorderColor: black as EngineColor,
  setBorderWidth: 2,
  setAlpha: 1,
};
type ActionValues = typeof initialValues;

type CanPerform = { [Name in EngineActionName as `can${Capitalize<Name>}`]: boolean };

/** Whether each action is possible now, and the values of those that have one. */
export type ActionsState = CanPerform & ActionValues;

export const defaultActionsState: Readonly<ActionsState> = Object.freeze({
  ...(Object.fromEntries(engineActionNames.map((name) => [flagOf(name), false])) as CanPerform),
  ...initialValues,
});

/** Actions that take a flag. Without one they switch to the opposite of the current value. */
const toggles = [
  'dragACopy',
  'toggleCameraIsFollowingZoom',
  'toggleLockTransformation',
  'toggleLockRotation',
  'toggleLockScale',
  'toggleLockHorizontal',
  'toggleLockVertical',
  'toggleShadowVisibility',
  'toggleRotationSnapping',
  'toggleBackground',
] as const satisfies EngineActionName[];

const setters = [
  'setLink',
  'setTextColor',
  'setFillColor',
  'setBorderColor',
  'setBorderWidth',
  'setAlpha',
] as const satisfies EngineActionName[];

/** Actions with their own method below. */
const special = ['copy', 'paste', 'deleteDrawings'] as const satisfies EngineActionName[];

const performedWithArgument = [...toggles, ...setters, ...special];
type Plain = Exclude<EngineActionName, (typeof performedWithArgument)[number]>;

type Operations = Record<Plain, () => void> &
  Record<(typeof toggles)[number], (flag?: boolean) => void> & {
    [Name in (typeof setters)[number]]: (value: ActionValues[Name]) => void;
  };

class Performer extends DomainModule<ProjectContext, ActionsState> {
  protected readonly defaults = defaultActionsState;
  protected readonly refreshes = {};

  getState(): ActionsState {
    return this.store?.getState() ?? defaultActionsState;
  }

  copy(): void {
    this.#start('copy');
  }

  paste(argument?: unknown): void {
    this.#start('paste', argument);
  }

  deleteDrawings(): void {
    this.perform('deleteDrawings', DeleteDrawingsScope.All);
  }

  /** Deletes the drawings in all columns of a split screen. */
  deleteSplitModeDrawings(): void {
    this.perform('deleteDrawings', DeleteDrawingsScope.AllSplit);
  }

  /** Deletes the drawings in one column (from 0) of a split screen with this many columns. */
  deleteSpecificSplitModeDrawings(column: number, columns: number): void {
    const first = firstColumns[columns];
    if (first !== undefined && column >= 0 && column < columns) this.perform('deleteDrawings', first + column);
  }

  perform(name: EngineActionName, argument?: unknown): void {
    const action = this.#possible(name, argument);
    action?.perform(argument);
  }

  protected snapshot(): ActionsState {
    const state: Record<string, unknown> = { ...defaultActionsState };
    for (const name of engineActionNames) {
      const action = this.context?.actions.get(name);
      state[flagOf(name)] = action?.isEnabled ?? false;
      if (action?.value !== undefined) state[name] = action.value;
    }
    return state as unknown as ActionsState;
  }

  protected override notify({ domain, type, value }: EngineNotification): void {
    const actions = this.context?.actions;
    if (domain.value !== NotificationDomain.Actions || !actions) return;
    const name = actions.nameOf((value as { id: string }).id);
    if (!name) return;
    const action = actions.get(name);
    if (type === ActionsNotification.DidChangeIsEnabled) {
      this.store?.setState({ [flagOf(name)]: action?.isEnabled } as Partial<ActionsState>);
    } else if (type === ActionsNotification.DidChangeCurrentValue) {
      this.store?.setState({ [name]: action?.value } as Partial<ActionsState>);
    }
  }

  #start(name: EngineActionName, argument?: unknown): void {
    this.#possible(name, argument)
      ?.performAsync(argument)
      .catch((error) => console.error(`The action ${name} failed:`, error));
  }

  #possible(name: EngineActionName, argument: unknown): Action | undefined {
    const action = this.context?.actions.get(name);
    return action?.canPerform(argument) ? action : undefined;
  }
}

for (const name of engineActionNames) {
  if (!(performedWithArgument as readonly string[]).includes(name)) define(name, (module) => module.perform(name));
}
for (const name of toggles) define(name, (module, flag) => module.perform(name, flag ?? !module.getState()[name]));
for (const name of setters) define(name, (module, value) => module.perform(name, value));

const Operator = Performer as unknown as new () => Performer & Operations;

/** Has a method for each action of the engine. It does nothing while the engine doesn't allow the action. */
export class ActionsModule extends Operator {}

/** The scope of the first column, by the number of columns. Those of the other columns follow it. */
const firstColumns: Readonly<Record<number, DeleteDrawingsScope>> = {
  2: DeleteDrawingsScope.ColumnSplit_1stOf2,
  3: DeleteDrawingsScope.ColumnSplit_1stOf3,
  4: DeleteDrawingsScope.ColumnSplit_1stOf4,
};

function define(name: EngineActionName, perform: (module: Performer, argument: unknown) => void): void {
  Object.defineProperty(Performer.prototype, name, {
    value(this: Performer, argument: unknown) {
      perform(this, argument);
    },
  });
}

/** For example, "canSelectAll" for "selectAll". */
function flagOf(name: EngineActionName): keyof CanPerform {
  return `can${name[0]!.toUpperCase()}${name.slice(1)}` as keyof CanPerform;
}
