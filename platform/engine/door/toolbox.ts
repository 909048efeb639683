import type { Project } from '../project.ts';
import { EditorMode, EngineToolType } from '../vocabulary.ts';
import { type Enumeration, type Handle, Reference } from './handle.ts';
import type { EngineTool } from './tools.ts';

/** Makes the engine object of a tool with its script half, or nothing when there is no such half. */
export type CreateTool = (type: Enumeration<EngineToolType>, first: Handle, second: Handle) => Handle | undefined;

/** The tools that the modes work with. */
const toolTypes: Readonly<Partial<Record<EditorMode, EngineToolType>>> = {
  [EditorMode.Draw]: EngineToolType.Draw,
  [EditorMode.Erase]: EngineToolType.Eraser,
};

/** Keeps the tool of the editor's mode on, and all others off. Each is made when it is first needed. */
export class Toolbox {
  readonly #project: Project;
  readonly #create: () => CreateTool | undefined;
  readonly #tools = new Map<EngineToolType, EngineTool>();
  #current: EngineTool | undefined;

  constructor(project: Project, create: () => CreateTool | undefined) {
    this.#project = project;
    this.#create = create;
  }

  /** Turns on what the project's mode needs. */
  follow(): void {
    const type = toolTypes[this.#project.mode];
    const tool = type === undefined ? undefined : (this.#tools.get(type) ?? this.#make(type));
    if (tool === this.#current) return;
    this.#current?.willTurnOffOrSuspend();
    this.#current = tool;
    tool?.didTurnOnOrResume();
  }

  destroy(): void {
    this.#current?.willTurnOffOrSuspend();
    this.#current = undefined;
    for (const tool of this.#tools.values()) tool.delete();
    this.#tools.clear();
  }

  /** The script releases its references, those to the arguments too, so the engine keeps one of its own. */
  #make(type: EngineToolType): EngineTool | undefined {
    const made = this.#create()?.({ value: type }, new Reference(this.#project), new Reference(this.#project.strokes));
    const tool = made?.clone() as EngineTool | undefined;
    if (tool) this.#tools.set(type, tool);
    return tool;
  }
}
