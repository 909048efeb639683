import type { ObjectRecord } from '../document/document.ts';
import { enclosedBy } from '../ink/areas.ts';
import { ink, inkLook } from '../ink/ink.ts';
import { ActionsNotification, NotificationDomain } from '../notification-types.ts';
import type { Project } from '../project.ts';
import { homeView, sameView } from '../render/view.ts';
import { DeleteDrawingsScope, LineType } from '../vocabulary.ts';
import { Handle } from './handle.ts';
import type { Notifications } from './notifications.ts';

interface ActionOptions {
  /** What notifications call it, where that isn't the name of its member. */
  name?: string;
  isEnabled(): boolean;
  perform(argument?: unknown): void;
}

/** Something that the user may do now, or not. */
export class Action extends Handle {
  readonly id: string;
  readonly name: string;
  /** None of the actions so far has a value. */
  readonly value: unknown = undefined;
  readonly #options: ActionOptions;
  readonly #notifications: Notifications;
  #wasEnabled: boolean;

  constructor(id: string, options: ActionOptions, notifications: Notifications) {
    super();
    this.id = id;
    this.name = options.name ?? id;
    this.#options = options;
    this.#notifications = notifications;
    this.#wasEnabled = options.isEnabled();
  }

  get isEnabled(): boolean {
    return this.#options.isEnabled();
  }

  canPerform(_argument?: unknown): boolean {
    return this.isEnabled;
  }

  perform(argument?: unknown): void {
    if (!this.isEnabled) return;
    this.#options.perform(argument);
    const { id, name } = this;
    this.#notifications.send(NotificationDomain.Actions, ActionsNotification.DidPerform, {
      id,
      name,
      isFromKeyboard: false,
    });
  }

  async performAsync(argument?: unknown): Promise<void> {
    this.perform(argument);
  }

  /** Tells when the action has become possible, or is no longer. */
  refresh(): void {
    const { id, name, isEnabled } = this;
    if (isEnabled === this.#wasEnabled) return;
    this.#wasEnabled = isEnabled;
    this.#notifications.send(NotificationDomain.Actions, ActionsNotification.DidChangeIsEnabled, { id, name });
  }
}

/** The actions that there are, each under its name. More join with the objects that they are about. */
export class Actions extends Handle {
  readonly deleteDrawings: Action;
  readonly finishDrawing: Action;
  readonly fillDrawing: Action;
  readonly resetZoom: Action;

  constructor(project: Project, notifications: Notifications) {
    super();
    const hasDrawings = () => project.slide.objects.length > 0;
    const make = (id: string, options: ActionOptions) => new Action(id, options, notifications);
    this.deleteDrawings = make('deleteDrawings', {
      name: 'Clear_all_drawings_',
      isEnabled: hasDrawings,
      perform: (scope) => deleteDrawings(project, scope as DeleteDrawingsScope | undefined),
    });
    this.finishDrawing = make('finishDrawing', {
      name: 'Finish_drawing_action_name_',
      isEnabled: () => project.strokes.areRunning,
      perform: () => project.strokes.endAll(),
    });
    this.fillDrawing = make('fillDrawing', {
      name: 'Fill_drawing_action_name_',
      isEnabled: hasDrawings,
      perform: () => fillDrawing(project),
    });
    this.resetZoom = make('resetZoom', {
      isEnabled: () => !sameView(project.board.view, homeView),
      perform: () => project.look(homeView),
    });
  }

  refresh(): void {
    for (const action of Object.values(this)) if (action instanceof Action) action.refresh();
  }
}

function deleteDrawings(project: Project, scope: DeleteDrawingsScope = DeleteDrawingsScope.All): void {
  const [column, columns] = columnsOf[scope] ?? [0, 1];
  const width = project.board.size.width / columns;
  const isInScope = (object: ObjectRecord) => {
    const { left, right } = ink.boundsOf(object);
    const middle = ((left + right) / 2 - project.board.view.x) * project.board.view.zoom;
    return columns === 1 || Math.floor(middle / width) === column;
  };
  project.run(project.slide.objects.filter(isInScope).map(({ id }) => ({ type: 'remove', object: id })));
}

/** Fills what the newest drawing surrounds, below its lines. */
function fillDrawing(project: Project): void {
  const drawing = project.slide.objects.at(-1);
  const area = drawing ? enclosedBy(drawing.area) : [];
  if (!drawing || area.length === 0) return;
  const look = inkLook(project.drawing.fillColor, LineType.Pen, drawing.hardness);
  const object = { kind: 'ink' as const, id: crypto.randomUUID(), order: drawing.order - 0.5, ...look, area };
  project.run([{ type: 'add', slide: project.slideId, object }]);
}

/** Which of how many columns of a split screen a scope means. */
const columnsOf: Readonly<Partial<Record<DeleteDrawingsScope, readonly [column: number, columns: number]>>> = {
  [DeleteDrawingsScope.ColumnSplit_1stOf2]: [0, 2],
  [DeleteDrawingsScope.ColumnSplit_2ndOf2]: [1, 2],
  [DeleteDrawingsScope.ColumnSplit_1stOf3]: [0, 3],
  [DeleteDrawingsScope.ColumnSplit_2ndOf3]: [1, 3],
  [DeleteDrawingsScope.ColumnSplit_3rdOf3]: [2, 3],
  [DeleteDrawingsScope.ColumnSplit_1stOf4]: [0, 4],
  [DeleteDrawingsScope.ColumnSplit_2ndOf4]: [1, 4],
  [DeleteDrawingsScope.ColumnSplit_3rdOf4]: [2, 4],
  [DeleteDrawingsScope.ColumnSplit_4thOf4]: [3, 4],
};
