import type {
  Collaboration,
  Domains,
  Editor,
  ProjectContext as EngineContext,
  EngineNotification,
  ExportOptions,
  FileSystem,
  Following,
  Handle,
  Import,
  Keyboard,
  KeyModifiers,
  Metadata,
  ProjectOrientation,
  ProjectRatio,
  ProjectUIOptions,
  Renderer,
  Slides,
  Text,
  ToolsConfiguration,
  VoiceChat,
  Zoom,
} from '#platform/engine';
import { ProjectActions } from './project-actions.ts';

/** All engine objects of a project, in the order of their release. Some may be missing in the engine. */
const domains = [
  'metadata',
  'editor',
  'collaboration',
  'renderer',
  'keyboard',
  'multimedia',
  'toolsConfiguration',
  'voiceChat',
  'recording',
  'following',
  'slides',
  'zoom',
  'text',
  'equationEditor',
  'trackEditor',
  'tracks',
  'import',
  'notifications',
] as const;

/** An open project. It releases each of its engine objects once, when it is closed. */
export class ProjectContext {
  readonly editor: Editor;
  readonly renderer: Renderer;
  readonly keyboard: Keyboard;
  readonly toolsConfiguration: ToolsConfiguration;
  readonly slides: Slides;
  readonly zoom: Zoom;
  readonly metadata: Metadata;
  readonly import: Import;
  readonly text: Text | undefined;
  readonly actions: ProjectActions;
  readonly collaboration: Collaboration | undefined;
  readonly following: Following | undefined;
  readonly voiceChat: VoiceChat | undefined;
  readonly multimedia: Domains['multimedia'] | undefined;
  readonly equationEditor: Domains['equationEditor'] | undefined;
  readonly recording: Domains['recording'] | undefined;
  readonly tracks: Domains['tracks'] | undefined;
  readonly trackEditor: Domains['trackEditor'] | undefined;
  #context: EngineContext | undefined;

  constructor({ context }: { context: EngineContext }) {
    this.#context = context;
    this.editor = context.editor;
    this.renderer = context.renderer;
    this.keyboard = context.keyboard;
    this.toolsConfiguration = context.toolsConfiguration;
    this.slides = context.slides;
    this.zoom = context.zoom;
    this.metadata = context.metadata;
    this.import = context.import;
    this.text = context.text;
    this.actions = new ProjectActions(context.actions);
    this.collaboration = context.collaboration;
    this.following = context.following;
    this.voiceChat = context.voiceChat;
    this.multimedia = context.multimedia;
    this.equationEditor = context.equationEditor;
    this.recording = context.recording;
    this.tracks = context.tracks;
    this.trackEditor = context.trackEditor;
  }

  subscribe(listener: (notification: EngineNotification) => void): void {
    this.#context?.notifications.subscribe(listener);
  }

  unload(): void {
    this.#context?.unload();
  }

  /** Performs the engine's own shortcut for these keys. Returns whether there was one. */
  tryPerformingKeyboardShortcutFor(keys: string, modifiers: KeyModifiers): boolean {
    return this.#context?.tryPerformingKeyboardShortcutFor({ keys, modifiers: { value: modifiers } }) ?? false;
  }

  /**
   * The engine's own context, for code that saves, sends or merges the board. Don't use it after the project is closed.
   */
  get engine(): EngineContext | undefined {
    return this.#context;
  }

  rename(name: string): boolean {
    return this.#context?.rename(name) ?? false;
  }

  /** Rejects without an open project. */
  changeSizeFor(orientation?: ProjectOrientation, ratio?: ProjectRatio, third?: unknown): Promise<boolean> {
    const wrap = <Value extends number>(value: Value | undefined) => (value === undefined ? undefined : { value });
    return this.#context?.changeSizeFor(wrap(orientation), wrap(ratio), third) ?? Promise.reject();
  }

  changePrimaryUIOptions(options: Partial<ProjectUIOptions>): boolean {
    return this.#context?.changePrimaryUIOptions(options) ?? false;
  }

  changeRestrictedUIOptions(options: Partial<ProjectUIOptions>): boolean {
    return this.#context?.changeRestrictedUIOptions(options) ?? false;
  }

  /** The next three reject without an open project. */
  export(files?: FileSystem): Promise<Blob> {
    return this.#context?.export(files) ?? Promise.reject();
  }

  convertToImage(files?: FileSystem, options?: ExportOptions): Promise<Blob> {
    return this.#context?.convertToImage(files, options) ?? Promise.reject();
  }

  convertToPDF(files?: FileSystem, options?: ExportOptions): Promise<Blob> {
    return this.#context?.convertToPDF(files, options) ?? Promise.reject();
  }

  /** Call this after the size or pixel ratio of the canvas has changed. */
  onDisplaySizeOrPixelRatioUpdate(): void {
    this.#context?.onDisplaySizeOrPixelRatioUpdate();
  }

  /** Releases the engine objects even if closing the project fails. */
  destroy(): void {
    const context = this.#context;
    if (!context) return;
    this.#context = undefined;
    try {
      context.unload();
    } catch (error) {
      console.error('Exception during unloading project context: ', error);
    }
    this.actions.destroy();
    const handles = context as Partial<Record<(typeof domains)[number], Handle>>;
    for (const domain of domains) handles[domain]?.delete();
    context.delete();
  }
}
