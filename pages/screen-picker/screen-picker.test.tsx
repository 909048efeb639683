// @vitest-environment jsdom
import { act, cleanup, render, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { RtlProvider } from '#design';
import { LocalizationProvider } from '#i18n/suite';
import { appActions } from '../store/index.ts';
import { ZTScreenPicker } from './screen-picker.tsx';

// Both rows render into the same document. Without this, the second row would also find the
// options of the first.
afterEach(cleanup);

/**
 * The thumbnail must not be empty, because the picker leaves out sources without one.
 */
const source = (id: string, name: string) => ({ id, name, thumbnail: 'data:image/png;base64,AA==', appIcon: '' });

test.each([
  ['one screen', ['screen:1'], ['Gesamter Bildschirm', 'Notes']],
  ['two screens', ['screen:1', 'screen:2'], ['Bildschirm 1', 'Bildschirm 2', 'Notes']],
])("with %s, screens are named in the teacher's language and windows by their title", async (_, screens, names) => {
  vi.stubGlobal('deskhost', { getProcessArguments: () => ['--preferred-languages=de'] });
  // The screens get an English name that neither row expects, so the test fails if the picker
  // shows it instead of its own German one. The window's title has to come through unchanged.
  appActions.ztsource.setZTSourceState([
    ...screens.map((id) => source(id, 'Entire screen')),
    source('window:7', 'Notes'),
  ]);
  const nothing = () => {};
  // The texts of languages other than English are loaded first.
  await act(async () =>
    render(
      <LocalizationProvider>
        <RtlProvider>
          <ZTScreenPicker
            localizationData={nothing}
            onMessageInterfaceReady={nothing}
            onZTSourceItemClick={nothing}
            onZTScreenPickerClose={nothing}
          />
        </RtlProvider>
      </LocalizationProvider>,
    ),
  );
  const options = await screen.findAllByRole('option');
  // Compares the order too: the options keep the order of the sources in the store.
  expect(options.map((option) => option.textContent)).toEqual(names);
});
