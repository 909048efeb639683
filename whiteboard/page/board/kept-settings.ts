import { Debouncer } from '#common';
import {
  CutOutMode,
  LaserPointerType,
  PencilHardness,
  type SettingsModule,
  type SettingsState,
  ShapeBorderStyle,
  ShapeEndCapType,
  ShapeType,
  type TextEditorModule,
  type TextEditorState,
  type ToolConfigurationModule,
  type ToolConfigurationState,
} from '#whiteboard';

/** The settings that apply to all of a teacher's boards, with their defaults. */
const defaultSettings = {
  userWorkspace: 0,
  minimapDisplayMode: 1,
  minimapPosition: 1,
  measurementSystem: 0,
  useMultitouchDrawing: false,
  prefersStylusDrawing: false,
  disablePressure: false,
  useObjectSnapping: true,
  switchToSelectToolAfterAddingShape: true,
  addShadowToNewShapes: false,
  addShadowToNewImages: false,
  addShadowToNewDocuments: false,
  addSnapRotationToNewImages: false,
  addSnapRotationToNewDocuments: false,
  addShadowToNewVideos: false,
  addSnapRotationToNewVideos: false,
  addSnapRotationToNewAudio: false,
  highlightPDFLinks: true,
} satisfies Partial<SettingsState>;

/** What the teacher has chosen for recordings. */
const defaultRecording = { recordsVoice: true };

/** How the tools draw until the teacher chooses something else. */
export const defaultTools = {
  penColorHex: '#000000',
  penThickness: 4,
  pencilColorHex: '#747474',
  pencilThickness: 4,
  pencilHardness: PencilHardness.HB,
  highlighterColorHex: '#fff14d',
  highlighterThickness: 12,
  eraserThickness: 32,
  eraseOnlyDrawings: false,
  shapeType: ShapeType.Default,
  shapeBorderColorHex: '#000000',
  shapeBorderWidth: 4,
  shapeBorderStyle: ShapeBorderStyle.Default,
  shapeEndCapAType: ShapeEndCapType.Default,
  shapeEndCapBType: ShapeEndCapType.Default,
  shapeFillColorHex: '#00000000',
  floodFillColorHex: '#f2b705',
  cutOutMode: CutOutMode.Default,
  pointerType: LaserPointerType.Hand,
  pointerScaleFactor: 1,
} satisfies Partial<ToolConfigurationState>;

/** How new texts look. */
const defaultText = {
  font: 'NotoSans',
  size: 32,
  textColorHex: '#000000',
} satisfies Partial<TextEditorState>;

type Values = Readonly<Record<string, unknown>>;

/** Milliseconds without a change after which the newest values are written: a colour can be chosen by dragging. */
const writeDelay = 500;

/** Remembers a teacher's settings and tools in this browser. Other teachers who use it have their own. */
export class KeptSettings {
  readonly #settings: KeptValues;
  readonly #tools: KeptValues;
  readonly #recording: KeptValues;
  readonly #text: KeptValues;

  constructor(owner: string) {
    this.#settings = new KeptValues(`settings ${owner}`, defaultSettings);
    this.#tools = new KeptValues(`tools ${owner}`, defaultTools);
    this.#recording = new KeptValues(`recording ${owner}`, defaultRecording);
    this.#text = new KeptValues(`text ${owner}`, defaultText);
  }

  restoreSettings(settings: SettingsModule): void {
    this.#settings.restore(settings);
  }

  restoreTools(tools: ToolConfigurationModule): void {
    this.#tools.restore(tools);
  }

  restoreRecording(recording: { setRecordsVoice(recordsVoice: boolean): void }): void {
    this.#recording.restore(recording);
  }

  restoreText(textEditor: TextEditorModule): void {
    this.#text.restore(textEditor);
  }

  keepSettings(state: SettingsState): void {
    this.#settings.keep({ ...state });
  }

  keepTools(state: ToolConfigurationState): void {
    this.#tools.keep({ ...state });
  }

  keepRecording(state: typeof defaultRecording): void {
    this.#recording.keep(state);
  }

  keepText(look: typeof defaultText): void {
    this.#text.keep(look);
  }

  /** Writes what is still waiting. */
  flush(): void {
    this.#settings.flush();
    this.#tools.flush();
    this.#recording.flush();
    this.#text.flush();
  }
}

/** Named values in the browser's store. Several windows may change them, so each writes only what it has changed. */
class KeptValues {
  readonly #key: string;
  readonly #defaults: Values;
  readonly #writing = new Debouncer(writeDelay);
  /** The values as this window has restored or written them. */
  #known: Values;

  constructor(key: string, defaults: Values) {
    this.#key = key;
    this.#defaults = defaults;
    this.#known = defaults;
  }

  /** Sets every value by its setter, as `setPenThickness` for `penThickness`. */
  restore(module: object): void {
    this.flush();
    this.#known = this.#read();
    for (const [name, value] of Object.entries(this.#known)) {
      const setter = `set${name[0]!.toUpperCase()}${name.slice(1)}`;
      (module as Record<string, (value: unknown) => void>)[setter]!(value);
    }
  }

  keep(values: Values): void {
    this.#writing.processEvent(() => {
      const changed = Object.keys(this.#defaults).filter((name) => values[name] !== this.#known[name]);
      if (changed.length === 0) return;
      const news = Object.fromEntries(changed.map((name) => [name, values[name]]));
      this.#known = { ...this.#known, ...news };
      localStorage.setItem(this.#key, JSON.stringify({ ...this.#read(), ...news }));
    });
  }

  flush(): void {
    this.#writing.flush();
  }

  #read(): Values {
    const kept = readObject(localStorage.getItem(this.#key));
    const entries = Object.entries(this.#defaults).map(([name, value]) => [
      name,
      typeof kept[name] === typeof value ? kept[name] : value,
    ]);
    return Object.fromEntries(entries);
  }
}

function readObject(text: string | null): Values {
  try {
    return JSON.parse(text ?? '{}') ?? {};
  } catch {
    return {};
  }
}
