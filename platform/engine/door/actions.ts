import { remove } from '../arrange.ts';
import { enclosedBy } from '../ink/areas.ts';
import { inkLook } from '../ink/ink.ts';
import { ActionsNotification, NotificationDomain } from '../notification-types.ts';
import { isDrawing, type Project } from '../project.ts';
import type { FillRecord } from '../records/index.ts';
import type { Item } from '../render/item.ts';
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
    const hasDrawings = () => project.scene.items.some(isVisibleDrawing);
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
  const isInScope = ({ bounds: { left, right } }: Item) => {
    const middle = ((left + right) / 2 - project.board.view.x) * project.board.view.zoom;
    return columns === 1 || Math.floor(middle / width) === column;
  };
  remove(
    project,
    project.scene.items.filter((item) => isVisibleDrawing(item) && isInScope(item)),
  );
}

/** Fills what the newest drawing surrounds, below its lines. */
function fillDrawing(project: Project): void {
  const drawing = project.scene.items.findLast(isVisibleDrawing);
  const rings = drawing ? enclosedBy(drawing.left.area).flat() : [];
  if (!drawing || rings.length === 0) return;
  const { color, alpha } = inkLook(project.drawing.fillColor, LineType.Pen, project.drawing.pencilHardness);
  const { slide, order, transform } = drawing.record;
  const record: FillRecord = {
    kind: 'fill',
    id: crypto.randomUUID(),
    slide,
    order: order - 0.5,
    ...(transform && { transform }),
    ...(alpha !== undefined && { alpha }),
    rings,
    color,
  };
  project.run([{ type: 'put', record }]);
}

function isVisibleDrawing(item: Item): boolean {
  return isDrawing(item.record) && item.isSeen;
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
