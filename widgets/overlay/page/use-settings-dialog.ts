import { type MouseEvent, type PointerEvent, useRef, useState } from 'react';
import type { OpenInput } from '#widgets/ui';

export type SettingsTab = 'style' | 'interaction';

/**
 * The state of the settings dialog. `openInput` is what opened it, and determines whether the focus is visible at
 * first.
 */
export function useSettingsDialog({ keepsTab }: { keepsTab: boolean }) {
  const [openInput, setOpenInput] = useState<OpenInput | null>(null);
  const [tab, setTab] = useState<SettingsTab>('style');
  const lastPress = useRef<OpenInput>('pointer');
  const nextKey = useRef<OpenInput>('keyboard');
  return {
    openInput,
    tab,
    setTab,
    /** Call this before a key presses a button. */
    noteKey: (isRemote: boolean) => {
      nextKey.current = isRemote ? 'remote' : 'keyboard';
    },
    notePress: ({ pointerType }: PointerEvent) => {
      lastPress.current = pointerType === 'touch' ? 'touch' : 'pointer';
    },
    /** A click whose `detail` is 0 was made by keyboard. */
    open: ({ detail }: MouseEvent) => {
      setOpenInput(detail === 0 ? nextKey.current : lastPress.current);
      nextKey.current = 'keyboard';
      if (!keepsTab) setTab('style');
    },
    close: () => setOpenInput(null),
  };
}
