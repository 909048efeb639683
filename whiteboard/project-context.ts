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

/** Every handle of a project, in the order in which they are released. The engine may lack some of the domains. */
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

/** An open project: its engine objects, each of which is released once when the project is. */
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

  /** Answers whether the engine has a shortcut of its own for the keys, and has done what it asks for. */
  tryPerformingKeyboardShortcutFor(keys: string, modifiers: KeyModifiers): boolean {
    return this.#context?.tryPerformingKeyboardShortcutFor({ keys, modifiers: { value: modifiers } }) ?? false;
  }

  /** The engine's own context, for whoever saves, sends or merges the board. Nobody keeps it longer than the project. */
  get engine(): EngineContext | undefined {
    return this.#context;
  }

  rename(name: string): boolean {
    return this.#context?.rename(name) ?? false;
  }

  /** Fails without an open project. */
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

  /** These three fail without an open project. */
  export(files?: FileSystem): Promise<Blob> {
    return this.#context?.export(files) ?? Promise.reject();
  }

  convertToImage(files?: FileSystem, options?: ExportOptions): Promise<Blob> {
    return this.#context?.convertToImage(files, options) ?? Promise.reject();
  }

  convertToPDF(files?: FileSystem, options?: ExportOptions): Promise<Blob> {
    return this.#context?.convertToPDF(files, options) ?? Promise.reject();
  }

  /** The canvas has another size or pixel ratio. */
  onDisplaySizeOrPixelRatioUpdate(): void {
    this.#context?.onDisplaySizeOrPixelRatioUpdate();
  }

  /** Whatever goes wrong while the engine closes the project, its handles are released. */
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
