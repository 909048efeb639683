import { type MouseEvent, type PointerEvent, useRef, useState } from 'react';
import type { OpenInput } from '#widgets/ui';

export type SettingsTab = 'style' | 'interaction';

/** Whether the settings are open, and what opened them: that decides whether the focus shows at once. */
export function useSettingsDialog({ keepsTab }: { keepsTab: boolean }) {
  const [openInput, setOpenInput] = useState<OpenInput | null>(null);
  const [tab, setTab] = useState<SettingsTab>('style');
  const lastPress = useRef<OpenInput>('pointer');
  const nextKey = useRef<OpenInput>('keyboard');
  return {
    openInput,
    tab,
    setTab,
    /** A key is about to press a button. */
    noteKey: (isRemote: boolean) => {
      nextKey.current = isRemote ? 'remote' : 'keyboard';
    },
    notePress: ({ pointerType }: PointerEvent) => {
      lastPress.current = pointerType === 'touch' ? 'touch' : 'pointer';
    },
    /** A click that nobody has made with a pointer counts nothing. */
    open: ({ detail }: MouseEvent) => {
      setOpenInput(detail === 0 ? nextKey.current : lastPress.current);
      nextKey.current = 'keyboard';
      if (!keepsTab) setTab('style');
    },
    close: () => setOpenInput(null),
  };
}
