import type { Action, Actions } from '#platform/engine';

/** The user's actions, by the names of the engine's members. */
export const engineActionNames = [
  'selectAll',
  'deselectAll',
  'activateGraphicObject',
  'copy',
  'duplicate',
  'dragACopy',
  'paste',
  'deleteSelection',
  'deleteDrawings',
  'deleteAll',
  'resetZoom',
  'zoomIn',
  'zoomOut',
  'zoomToFitContent',
  'zoomToFitCamera',
  'zoomToFitCameraIfNeeded',
  'straighten',
  'rotateLeft',
  'rotateRight',
  'bringToFront',
  'bringForward',
  'bringBackward',
  'bringToBack',
  'group',
  'ungroup',
  'alignMinX',
  'alignMidX',
  'alignMaxX',
  'alignMinY',
  'alignMidY',
  'alignMaxY',
  'flipHorizontally',
  'flipVertically',
  'toggleCameraIsFollowingZoom',
  'toggleLockTransformation',
  'toggleLockRotation',
  'toggleLockScale',
  'toggleLockHorizontal',
  'toggleLockVertical',
  'toggleShadowVisibility',
  'setLink',
  'setTextColor',
  'setFillColor',
  'setBorderColor',
  'setBorderWidth',
  'setAlpha',
  'toggleRotationSnapping',
  'toggleBackground',
  'fillDrawing',
  'finishDrawing',
] as const;
export type EngineActionName = (typeof engineActionNames)[number];

/** The actions of an open project. Some are missing if the engine doesn't have their kind of object. */
export class ProjectActions {
  readonly #actions: Actions;
  readonly #handles = new Map<EngineActionName, Action>();

  constructor(actions: Actions) {
    this.#actions = actions;
    const members = actions as Partial<Record<EngineActionName, Action>>;
    for (const name of engineActionNames) {
      const action = members[name];
      if (action) this.#handles.set(name, action);
    }
  }

  get(name: EngineActionName): Action | undefined {
    return this.#handles.get(name);
  }

  /** The name of the action with this id. */
  nameOf(id: string): EngineActionName | undefined {
    for (const [name, action] of this.#handles) if (action.id === id) return name;
    return undefined;
  }

  destroy(): void {
    for (const action of this.#handles.values()) action.delete();
    this.#handles.clear();
    this.#actions.delete();
  }
}
