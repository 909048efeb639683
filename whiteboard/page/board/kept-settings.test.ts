// @vitest-environment jsdom
import { expect, test, vi } from 'vitest';
import type { SettingsModule, SettingsState, ToolConfigurationModule, ToolConfigurationState } from '#whiteboard';
import { defaultTools, KeptSettings } from './kept-settings.ts';

/** A window of the whiteboard, whose modules hold what was restored. */
function openWindow(owner: string) {
  const kept = new KeptSettings(owner);
  const values: Record<string, unknown> = {};
  const module = new Proxy({}, { get: (_, name: string) => (value: unknown) => (values[name] = value) });
  kept.restoreTools(module as ToolConfigurationModule);
  kept.restoreSettings(module as SettingsModule);
  kept.restoreRecording(module as { setRecordsVoice(recordsVoice: boolean): void });
  const state = () =>
    Object.fromEntries(Object.entries(values).map(([name, value]) => [name[3]!.toLowerCase() + name.slice(4), value]));
  return {
    values,
    choose: (change: object) => {
      kept.keepTools({ ...state(), ...change } as ToolConfigurationState);
      kept.keepSettings({ ...state(), ...change } as SettingsState);
      kept.keepRecording({ ...state(), ...change } as { recordsVoice: boolean });
      kept.flush();
    },
  };
}

test('each teacher gets her own tool settings, with the changes from both of her windows', () => {
  const [one, other] = [openWindow('ada'), openWindow('ada')];
  one.choose({ penColorHex: '#cb2a2a', useObjectSnapping: false });
  other.choose({ eraseOnlyDrawings: true, recordsVoice: false });
  expect(openWindow('ada').values).toMatchObject({
    setPenColorHex: '#cb2a2a',
    setEraseOnlyDrawings: true,
    setUseObjectSnapping: false,
    setRecordsVoice: false,
  });
  expect(openWindow('bea').values).toMatchObject({ setPenColorHex: '#000000', setRecordsVoice: true });
});

test('a colour that was just chosen also applies to the next board', () => {
  const kept = new KeptSettings('cem');
  const setPenColorHex = vi.fn();
  kept.keepTools({ ...defaultTools, penColorHex: '#cb2a2a' } as ToolConfigurationState);
  kept.restoreTools(
    new Proxy({ setPenColorHex } as unknown as ToolConfigurationModule, {
      get: (module, name) => Reflect.get(module, name) ?? (() => {}),
    }),
  );
  expect(setPenColorHex).toHaveBeenCalledWith('#cb2a2a');
});
