/*
 * Checks how a dialog's type, the caller's settings and the loading state combine into footer
 * buttons, and which of them gets the first focus. A case states just what differs from an idle
 * transactional dialog; merge fills in the rest and calls mergeButtons. The results are plain
 * objects, so props are compared without rendering, and the focus cases hand the merged result on
 * to firstFocus.
 */
import { expect, test, vi } from 'vitest';
import { firstFocus, type ModalButtonDefs, mergeButtons } from './modal-buttons.ts';
import type { ModalType } from './modal-types.ts';

type Situation = Parameters<typeof mergeButtons>[0];

/**
 * Answers with the default message and ignores the id, so the expected labels are the English
 * texts written in mergeButtons.
 */
const english = { formatMessage: ({ defaultMessage = '' }) => defaultMessage } as Parameters<typeof mergeButtons>[1];

/**
 * The merge is shallow: a case that passes buttonDefs replaces the whole object, not single
 * buttons in it.
 */
function merge(changes: Partial<Situation> = {}): ModalButtonDefs {
  const dialog: Situation = {
    type: 'transactional',
    buttonDefs: undefined,
    fullScreen: false,
    loading: false,
    indicatorMode: false,
    onClose: undefined,
    testId: 'dialog',
  };
  return mergeButtons({ ...dialog, ...changes }, english);
}

test.each<[ModalType, labels: (string | undefined)[], colors: (string | undefined)[]]>([
  ['transactional', ['Save', 'Cancel', undefined], ['purple', 'purple']],
  ['destructive', ['Destruct', 'Cancel', undefined], ['red', 'grey']],
  ['warning', ['Save', 'Leave without saving', undefined], ['purple', 'purple']],
  ['announcement', ['Save', 'Cancel', 'Never show again'], ['purple', 'purple']],
])('the default buttons of a dialog of the type %s', (type, labels, colors) => {
  const { primary, secondary, tertiary } = merge({ type });
  expect([primary?.label, secondary?.label, tertiary?.label]).toEqual(labels);
  expect([primary?.colorTheme, secondary?.colorTheme]).toEqual(colors);
});

test('custom button settings are merged with the defaults', () => {
  const onClose = vi.fn();
  const { primary, secondary } = merge({
    onClose,
    buttonDefs: { primary: { label: 'Share' }, secondary: { size: 'small' } },
  });
  expect(primary).toMatchObject({ label: 'Share', level: 'primary', 'data-testid': 'dialog-primary-button' });
  expect(secondary).toMatchObject({ label: 'Cancel', size: 'small', drawingStyle: 'outlined' });
  // The default handler drops the click event. If onClose were used directly as onClick, it would
  // receive an argument and the next assertion would fail.
  secondary?.onClick?.(undefined as never);
  expect(onClose).toHaveBeenCalledExactlyOnceWith();
});

/**
 * The state disabled: false is part of the expectation because it has to override a caller's
 * disabled: true.
 */
const busy = { loading: true, loadingPosition: 'center', disabled: false };
const resting = { loading: false, disabled: true };

test.each<[what: string, Partial<Situation>, primary: object, secondary: object]>([
  ['the primary button shows the indicator', {}, busy, resting],
  [
    'the secondary button can show the indicator instead',
    { buttonDefs: { secondary: { loading: true } } },
    resting,
    busy,
  ],
  ['the loading state replaces a disabled state', { buttonDefs: { primary: { disabled: true } } }, busy, resting],
  ['no button shows an indicator if the content does', { indicatorMode: true }, resting, resting],
])('while loading, %s', (_, changes, primary, secondary) => {
  // An announcement has a tertiary link by default, so each case can also check that loading
  // disables it.
  const buttons = merge({ type: 'announcement', loading: true, ...changes });
  expect(buttons).toMatchObject({ primary, secondary, tertiary: { disabled: true } });
});

/**
 * This entry is present and not hidden but is no link, so firstFocus stops at it and returns
 * undefined instead of going on to Cancel.
 */
const custom = { tertiary: { renderCustomComponent: () => null } };

test.each<[what: string, Partial<Situation>, ReturnType<typeof firstFocus>]>([
  ['Cancel', {}, 'secondary'],
  ['the link', { type: 'announcement' }, 'tertiary'],
  ['Cancel if the link is hidden', { type: 'announcement', buttonDefs: { tertiary: { hidden: true } } }, 'secondary'],
  ['Save if it is the only button', { buttonDefs: { secondary: { hidden: true } } }, 'primary'],
  ['nothing if there is a custom component', { buttonDefs: custom }, undefined],
])('the initial focus of a dialog is on %s', (_, changes, name) => expect(firstFocus(merge(changes))).toBe(name));
