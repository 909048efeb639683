import { expect, test } from 'vitest';
import { copyOf, type EngagementRecord, withWrite } from '#common';
import { type Host, SharedRecord } from '#webcommon';
import { buildDefaultConfig, type SpinnerConfig, withAdded, withRemoved } from '../model/index.ts';
import { spinnerApp } from '../spinner-app.ts';
import { SpinnerStore } from './spinner-store.ts';

const formatter = { formatMessage: ({ id }: { id: string }) => id } as Parameters<SpinnerStore['createList']>[0];

/** Several windows on one computer, which share a stored record. */
class Windows {
  record: EngagementRecord = {};
  #count = 0;

  open(config: SpinnerConfig): SpinnerStore {
    this.#count += 1;
    const id = this.#count;
    const bridge = {
      updateSpinnerSecureStorage: (patch: string) => {
        this.record = withWrite(this.record, JSON.parse(patch), { app: 'Spinner', id, userId: '' });
      },
    };
    const browserStorage = { getItem: () => null, setItem: () => {} };
    const storage = new SharedRecord(spinnerApp, bridge as never, browserStorage as never);
    storage.start(id, structuredClone(config));
    const spinner = new SpinnerStore({ storage, telemetry: { track: () => {} } } as unknown as Host<SpinnerConfig>);
    spinner.apply(structuredClone(config), formatter);
    return spinner;
  }

  titles(): string[] {
    const { spinnerList } = copyOf(this.record, 'Spinner', '') as unknown as SpinnerConfig;
    return spinnerList.find(({ list_name }) => list_name === '7b')!.list_value.map(({ title }) => title);
  }
}

test('a pupil removed from a list in one window stays removed when another window saves its older copy', () => {
  const windows = new Windows();
  const { spinnerList, ...others } = buildDefaultConfig(formatter);
  const list_value = ['Ada', 'Max %287b%29', 'Ben'].map((title) => ({ title, color: '' }));
  const config = { ...others, spinnerList: [{ ...spinnerList[0]!, list_name: '7b', list_value }] };
  const [one, other] = [windows.open(config), windows.open(config)];
  const { id } = config.spinnerList[0]!;
  one.editList(id);
  one.changeDraft((draft) => withRemoved(draft, 1));
  one.keepDraft();
  other.changeSetting('repeatSelection', false);
  other.editList(id);
  other.changeDraft((draft) => withAdded(draft, 'Cy (new)'));
  other.keepDraft();
  one.changeSetting('spinDuration', 6);
  expect(windows.titles()).toEqual(['Ada', 'Ben', 'Cy %28new%29']);
  expect(copyOf(windows.record, 'Spinner', '')?.spinnerList?.[0]?.settings).toMatchObject({
    repeatSelection: false,
    spinDuration: 6,
  });
});

test.each<[string, (other: SpinnerStore) => void, string[]]>([
  ['is still open', () => {}, ['Ada', 'Ben', 'Cy', 'Max']],
  ['was cancelled', (other) => other.closeDrawer(), ['Ada', 'Ben', 'Max']],
  ['has saved the list', (other) => other.keepDraft(), ['Ada', 'Ben', 'Cy', 'Max']],
])('after a crash, unsaved names from all open editors are restored: the second one %s', (_, end, expected) => {
  const windows = new Windows();
  const { spinnerList, ...others } = buildDefaultConfig(formatter);
  const list_value = ['Ada', 'Ben'].map((title) => ({ title, color: '' }));
  const config = { ...others, spinnerList: [{ ...spinnerList[0]!, list_name: '7b', list_value }] };
  const [one, other] = [windows.open(config), windows.open(config)];
  for (const [window, name] of [[one, 'Max'] as const, [other, 'Cy'] as const]) {
    window.editList(config.spinnerList[0]!.id);
    window.changeDraft((draft) => withAdded(draft, name));
    window.storeWriting();
  }
  end(other);
  const reopen = () => {
    const { data } = spinnerApp.repair(copyOf(windows.record, 'Spinner', '')!, formatter as never);
    return windows.open(data);
  };
  const titles = ({ store }: SpinnerStore) =>
    store
      .getState()
      .draft?.list.list_value.map(({ title }) => title)
      .sort();
  const next = reopen();
  expect(titles(next)).toEqual(expected);
  // Further typing merges the drafts into one, and closing the editor removes it.
  next.changeDraft((draft) => withAdded(draft, 'Dan'));
  next.storeWriting();
  expect(titles(reopen())).toEqual([...expected, 'Dan'].sort());
  next.closeDrawer();
  expect(JSON.stringify(copyOf(windows.record, 'Spinner', '')?.drafts)).not.toContain('written');
});
