import { Project, type ProjectOptions } from '../project.ts';
import { Actions } from './actions.ts';
import type { Display } from './display.ts';
import { Editor } from './editor.ts';
import { Handle } from './handle.ts';
import { createKeyboard, type Keyboard } from './keyboard.ts';
import { Notifications } from './notifications.ts';
import { Renderer, Zoom } from './renderer.ts';
import { Slides } from './slides.ts';
import { type CreateTool, Toolbox } from './toolbox.ts';
import { createToolsConfiguration, type ToolsConfiguration } from './tools-configuration.ts';

export interface ProjectContextOptions extends Pick<ProjectOptions, 'name' | 'size' | 'settings' | 'failed'> {
  display: Display;
  createTool: () => CreateTool | undefined;
}

/**
 * An open project: a handle for each domain that there is. Whoever holds the context releases each of them, and the
 * context last.
 */
export class ProjectContext extends Handle {
  readonly notifications = new Notifications();
  readonly editor: Editor;
  readonly actions: Actions;
  readonly renderer: Renderer;
  readonly zoom: Zoom;
  readonly keyboard: Keyboard;
  readonly toolsConfiguration: ToolsConfiguration;
  readonly slides: Slides;
  readonly #project: Project;
  readonly #toolbox: Toolbox;
  readonly #display: Display;
  #isUnloaded = false;

  constructor({ name, size, display, settings, failed, createTool }: ProjectContextOptions) {
    super();
    const { notifications } = this;
    this.#display = display.clone();
    this.#project = new Project({
      name,
      size,
      screen: display,
      settings,
      notify: (domain, type, value) => notifications.send(domain, type, value),
      changed: () => this.actions?.refresh(),
      failed,
    });
    this.#toolbox = new Toolbox(this.#project, createTool);
    this.editor = new Editor(this.#project, this.#toolbox, notifications);
    this.actions = new Actions(this.#project, notifications);
    this.renderer = new Renderer(this.#project, notifications);
    this.zoom = new Zoom(this.#project, this.renderer);
    this.keyboard = createKeyboard(notifications);
    this.toolsConfiguration = createToolsConfiguration(this.#project);
    this.slides = new Slides(this.#project);
  }

  onDisplaySizeOrPixelRatioUpdate(): void {
    this.#project.board.resize();
  }

  rename(name: string): boolean {
    this.#project.name = name;
    return true;
  }

  /** Ends the project. Its handles are still to be released. */
  unload(): void {
    if (this.#isUnloaded) return;
    this.#isUnloaded = true;
    this.#toolbox.destroy();
    this.#project.destroy();
    this.#display.delete();
  }

  protected override released(): void {
    this.unload();
  }
}
