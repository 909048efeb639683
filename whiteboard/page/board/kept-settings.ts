import type { SettingsModule, SettingsState } from '#whiteboard';

const key = 'settings';

/** The settings that apply to all of a teacher's boards, with their defaults. */
const first = {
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
type Name = keyof typeof first;
const names = Object.keys(first) as Name[];

export function restoreSettings(settings: SettingsModule): void {
  const kept = { ...first, ...readKept() };
  for (const name of names) {
    if (typeof kept[name] !== typeof first[name]) continue;
    const setter = `set${name[0]!.toUpperCase()}${name.slice(1)}` as `set${Capitalize<Name>}`;
    (settings[setter] as (value: unknown) => void)(kept[name]);
  }
}

export function keepSettings(state: SettingsState): void {
  localStorage.setItem(key, JSON.stringify(Object.fromEntries(names.map((name) => [name, state[name]]))));
}

function readKept(): Partial<typeof first> {
  try {
    return JSON.parse(localStorage.getItem(key) ?? '{}') ?? {};
  } catch {
    return {};
  }
}
