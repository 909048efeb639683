import { type Effect, isObject } from '../document/document.ts';
import type { ExportOptions } from '../export/slides.ts';
import { joinBoard } from '../file/join-board.ts';
import { type SavedBoard, writeProjectFile } from '../file/project-file.ts';
import { Project, type ProjectOptions } from '../project.ts';
import { type BoardRecord, type Change, type FileRecord, projectId, type Step, stepsOf } from '../records/index.ts';
import type { Settings } from '../settings.ts';
import type { Collaboration, CreateSharing, Following, VoiceChat } from '../sharing/index.ts';
import type { TextSupport } from '../text/index.ts';
import { KeyModifiers, type ProjectOrientation, type ProjectRatio } from '../vocabulary.ts';
import { Actions, type CreateActions } from './actions.ts';
import type { Display } from './display.ts';
import type { CreateDomains, Domains } from './domains.ts';
import { Editor } from './editor.ts';
import type { FileSystem } from './file-system.ts';
import { type Enumeration, Handle } from './handle.ts';
import { Import, type ImportSources } from './import.ts';
import { createKeyboard, type Keyboard } from './keyboard.ts';
import { Metadata, type ProjectUIOptions } from './metadata.ts';
import { Notifications } from './notifications.ts';
import { Renderer, Zoom } from './renderer.ts';
import { Slides } from './slides.ts';
import type { Text } from './text.ts';
import type { KeyboardShortcut } from './tool-input.ts';
import { type CreateTool, Toolbox } from './toolbox.ts';
import { createToolsConfiguration, type ToolsConfiguration } from './tools-configuration.ts';

export interface ProjectContextOptions extends Omit<ProjectOptions, 'screen' | 'notify' | 'changed'> {
  /** Records of the project's file that nobody here knows: they are saved again. */
  unknown?: readonly unknown[];
  display: Display;
  createTool: () => CreateTool | undefined;
  actions?: CreateActions;
  sharing?: CreateSharing;
  text: TextSupport | undefined;
  domains: CreateDomains;
  sources: ImportSources;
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
  readonly import: Import;
  readonly collaboration: Collaboration | undefined;
  readonly following: Following | undefined;
  readonly voiceChat: VoiceChat | undefined;
  readonly metadata: Metadata;
  /** Missing where the page has no text on its boards. */
  readonly text: Text | undefined;
  /** These are there where the page has added them. */
  readonly multimedia: Domains['multimedia'] | undefined;
  readonly equationEditor: Domains['equationEditor'] | undefined;
  readonly recording: Domains['recording'] | undefined;
  readonly tracks: Domains['tracks'] | undefined;
  readonly trackEditor: Domains['trackEditor'] | undefined;
  readonly #project: Project;
  readonly #toolbox: Toolbox;
  readonly #display: Display;
  #unknown: readonly unknown[];
  #isUnloaded = false;

  constructor({
    display,
    createTool,
    actions,
    sharing,
    text,
    domains,
    sources,
    unknown = [],
    ...options
  }: ProjectContextOptions) {
    super();
    this.#unknown = unknown;
    const { notifications } = this;
    this.#display = display.clone();
    this.#project = new Project({
      ...options,
      screen: display,
      notify: (domain, type, value) => notifications.send(domain, type, value),
      changed: (effects) => this.#refresh(effects),
    });
    this.#toolbox = new Toolbox(this.#project, createTool);
    this.editor = new Editor(this.#project, this.#toolbox, notifications);
    this.actions = new Actions(this.#project, notifications, actions);
    this.renderer = new Renderer(this.#project, notifications);
    this.zoom = new Zoom(this.#project);
    this.keyboard = createKeyboard(this.#project, notifications);
    this.toolsConfiguration = createToolsConfiguration(this.#project);
    this.slides = new Slides(this.#project, notifications);
    this.import = new Import(this.#project, sources);
    const shared = sharing?.(this.#project, notifications);
    this.collaboration = shared?.collaboration;
    this.following = shared?.following;
    this.voiceChat = shared?.voiceChat;
    this.metadata = new Metadata(this.#project);
    this.text = text && new text.Text(this.#project);
    this.#project.texts = this.text;
    this.multimedia = domains.multimedia?.(this.#project, notifications);
    this.equationEditor = domains.equationEditor?.(this.#project, notifications);
    this.recording = domains.recording?.(this.#project, notifications);
    this.tracks = domains.tracks?.(this.#project, notifications);
    this.trackEditor = domains.trackEditor?.(this.#project, notifications);
  }

  onDisplaySizeOrPixelRatioUpdate(): void {
    this.#project.board.resize();
  }

  rename(name: string): boolean {
    return this.#project.run([{ type: 'set', id: projectId, field: 'name', value: name }]);
  }

  /** Does what the keys stand for, if anything. Answers whether it did. */
  tryPerformingKeyboardShortcutFor({ keys, modifiers: { value } }: KeyboardShortcut): boolean {
    const held = [
      value & KeyModifiers.Shift && 'Shift',
      value & KeyModifiers.Control && 'Control',
      value & KeyModifiers.Alternate && 'Alternate',
      value & KeyModifiers.Command && 'Command',
    ];
    const name = [...held.filter(Boolean), keys].join('+');
    return this.actions.tryKeys(name) || (name === this.keyboard.returnKey() && (this.text?.beginByKey() ?? false));
  }

  /** Makes a step of changes that the user takes back as one. Answers whether anything changed. */
  run(changes: readonly Change[]): boolean {
    return this.#project.run(changes);
  }

  /**
   * Takes in a step that this user has made in another window. What doesn't pass the check is left out. Undo leaves it alone,
   * and whoever shares the board hears it from here.
   */
  receive(step: unknown): void {
    this.#project.receive(step, this.collaboration?.isOn);
  }

  /** The board that these steps make takes the place of this one. */
  replace(steps: readonly unknown[]): void {
    this.#project.replace(steps);
  }

  /** All that others need to have this board too. */
  steps(): Step[] {
    return this.#project.document.steps();
  }

  /** Tells of every step, whoever made it. Answers how to end that. */
  subscribeToSteps(listener: (step: Step, isOwn: boolean, isReplacement: boolean) => void): () => void {
    return this.#project.document.subscribe((step, _, isOwn, isReplacement) => listener(step, isOwn, isReplacement));
  }

  /**
   * Keeps the bytes of a file. Its record belongs in the step that puts the first object with it on the board: others ask
   * for the bytes by its id.
   */
  addFile(
    content: Blob | Uint8Array<ArrayBuffer>,
    { name, type }: Pick<FileRecord, 'name' | 'type'>,
  ): Promise<FileRecord> {
    return this.#project.files.add(content, name, type);
  }

  getFile(id: string): Blob | undefined {
    return this.#project.files.get(id);
  }

  /** Tells of files whose bytes come after the board has named them. Answers how to end that. */
  subscribeToFiles(listener: (id: string) => void): () => void {
    return this.#project.files.on('arrived', listener);
  }

  /** Takes over a file whose hash was found right. */
  putFile(id: string, content: Blob): void {
    this.#project.files.put(id, content);
  }

  /** A record that is on the board. */
  record(id: string): BoardRecord | undefined {
    return this.#project.document.record(id);
  }

  /** All that belongs to the project, as it is now. Files whose bytes are still to come are missing. */
  get saved(): SavedBoard {
    const { document, files } = this.#project;
    const { records } = document;
    const contents = records.flatMap(({ kind, id }) => {
      const content = kind === 'file' ? files.get(id) : undefined;
      return content ? [[id, content] as const] : [];
    });
    return { records, unknown: this.#unknown, files: new Map(contents) };
  }

  /** Each slide as a picture: a PNG, or a zip of several. */
  async convertToImage(_files?: FileSystem, options: ExportOptions = {}): Promise<Blob> {
    const { exportPictures } = await import('../export/pictures.ts');
    return exportPictures(this.#project, options);
  }

  /** The board as a PDF, with a page for each slide. */
  async convertToPDF(_files?: FileSystem, options: ExportOptions = {}): Promise<Blob> {
    const { exportPdf } = await import('../export/pdf/index.ts');
    return exportPdf(this.#project, options);
  }

  /** When its newest step was made: later than all before, whatever the clock says. */
  get time(): number {
    return this.#project.document.time;
  }

  /** The whole project as a file. */
  async export(_files?: FileSystem): Promise<Blob> {
    return writeProjectFile(this.saved);
  }

  /**
   * Shows another board in place of this one. `steps` are those that were made on it since it was saved, at `time`. Nobody
   * undoes what was done before.
   */
  open({ records, unknown, files }: SavedBoard, steps: readonly unknown[] = [], time = 1): void {
    this.#unknown = unknown;
    for (const [id, content] of files) this.#project.files.put(id, content);
    this.#project.replace([...stepsOf(records, time), ...steps]);
    this.#project.slides.changeTo(0);
  }

  /**
   * Puts the slides of another board behind those that are there or, `isInstead`, in their place: as one step, which goes to
   * everybody who shares this board. Throws a `ProjectFileError` when there are too many.
   */
  join(board: SavedBoard, isInstead?: boolean): void {
    joinBoard(this.#project, board, isInstead);
  }

  /** There is nothing on the board, nor in its file what only a newer version can show. Some lessons are only spoken. */
  get isEmpty(): boolean {
    const { document, slides } = this.#project;
    const [slide, ...others] = slides.all;
    const isBare = others.length === 0 && !slide?.background;
    const isWork = (record: BoardRecord) => isObject(record) || record.kind === 'recording';
    return isBare && this.#unknown.length === 0 && !document.records.some(isWork);
  }

  async changeSizeFor(
    orientation?: Enumeration<ProjectOrientation>,
    ratio?: Enumeration<ProjectRatio>,
    _third?: unknown,
  ): Promise<boolean> {
    return this.metadata.changeSizeFor(orientation, ratio);
  }

  changePrimaryUIOptions(options: Partial<ProjectUIOptions>): boolean {
    return this.metadata.changeUIOptions('primaryUIOptions', options);
  }

  changeRestrictedUIOptions(options: Partial<ProjectUIOptions>): boolean {
    return this.metadata.changeUIOptions('restrictedUIOptions', options);
  }

  settingChanged(name: keyof Settings): void {
    if (!this.#isUnloaded) this.#project.settingChanged(name);
  }

  lookChanged(): void {
    if (!this.#isUnloaded) this.#project.lookChanged();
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

  /** The tools first: whoever is told of a change finds those at work that belong to it. */
  #refresh(effects?: readonly Effect[]): void {
    // The project tells of itself while it is made.
    if (!this.slides) return;
    this.#toolbox.follow();
    this.actions.refresh();
    this.slides.refresh(effects);
    this.metadata.refresh();
    this.text?.refresh();
    this.equationEditor?.refresh();
    this.multimedia?.refresh();
    this.recording?.refresh();
    this.tracks?.refresh();
    this.trackEditor?.refresh();
  }
}
