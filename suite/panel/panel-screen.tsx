import { useEffect, useRef, useState } from 'react';
import { useStore } from 'zustand';
import type { MicroAppName } from '#common';
import { CelebrationLayer } from '#webcommon';
import { HostedApp } from './hosted-app.tsx';
import { PanelWindow } from './panel-window.tsx';
import type { AccountService } from './program/accounts.ts';
import type { VoiceAssistant } from './program/assistant.ts';
import type { Program } from './program/program.ts';
import { handleKey, noteTouch } from './program/remote-control.ts';
import { Switches } from './switches.tsx';

export interface Parts {
  programs: Readonly<Record<MicroAppName, Program>>;
  accounts: AccountService;
  assistant: VoiceAssistant;
}

/** The screen of a classroom panel. Switches beside it trigger what users can't do on the screen itself. */
export function PanelScreen(parts: Parts) {
  const [hosted, setHosted] = useState<MicroAppName>();
  return (
    <div className="panel">
      <Switches {...parts} hosted={hosted} onHost={setHosted} />
      {hosted ? <HostedApp key={hosted} app={hosted} /> : <Desk programs={Object.values(parts.programs)} />}
    </div>
  );
}

function Desk({ programs }: { programs: readonly Program[] }) {
  const desk = useRef<HTMLElement>(null);
  useEffect(() => {
    const measure = () => {
      const { clientWidth: width, clientHeight: height } = desk.current!;
      for (const { windows } of programs) windows.store.setState({ area: { width, height } });
    };
    const watch = new ResizeObserver(measure);
    watch.observe(desk.current!);
    measure();
    return () => watch.disconnect();
  }, [programs]);
  useEffect(() => {
    const stop = new AbortController();
    const apps = programs.map(({ windows }) => windows);
    document.addEventListener('keydown', (event) => handleKey(event, apps), stop);
    document.addEventListener('pointerdown', noteTouch, stop);
    return () => stop.abort();
  }, [programs]);
  return (
    <main
      ref={desk}
      className="desk"
      onPointerDown={({ target }) => {
        if (target === desk.current) for (const program of programs) program.touchOutside();
      }}
    >
      <nav className="dock" aria-label="Apps">
        {programs.map((program) => (
          <DockIcons key={program.app} program={program} />
        ))}
      </nav>
      <div className="windows">
        {programs.map((program) => (
          <ProgramWindows key={program.app} program={program} />
        ))}
      </div>
      {programs.map((program) => (
        <ProgramLayers key={program.app} program={program} />
      ))}
    </main>
  );
}

/** Buttons that start the app and restore its minimised windows. */
function DockIcons({ program }: { program: Program }) {
  const windows = useStore(program.windows.store, (state) => state.windows);
  return (
    <>
      <button type="button" data-app={program.app} onClick={() => program.start()}>
        {program.app}
      </button>
      {windows
        .filter(({ isMinimized }) => isMinimized)
        .map(({ id }) => (
          <button key={id} type="button" className="dock-window" onClick={() => program.restore(id)}>
            {program.app} {id}
          </button>
        ))}
    </>
  );
}

function ProgramWindows({ program }: { program: Program }) {
  const windows = useStore(program.windows.store, (state) => state.windows);
  // A frame that moves in the document loads again, so the order there is that of the ids.
  const inOrder = [...windows].sort((one, other) => (one.id < other.id ? -1 : 1));
  return inOrder.map((window) => <PanelWindow key={window.load} program={program} window={window} />);
}

/** The parts of a program that lie above the windows of all apps. */
function ProgramLayers({ program }: { program: Program }) {
  const isFull = useStore(program.windows.store, () => program.windows.isFullScreen);
  const { phrase, notice } = useStore(program.player.texts);
  return (
    <>
      {isFull && (
        <div className="full-screen-tools">
          <button
            type="button"
            onClick={() => {
              const [first] = program.windows.mainWindows;
              if (first) program.windows.tell(first.id, 'FULL_SCREEN_ADD_WINDOW_EVENT_LISTENER');
            }}
          >
            Add a window
          </button>
          <button type="button" onClick={() => program.leaveFullScreen()}>
            Leave full screen
          </button>
        </div>
      )}
      <CelebrationLayer effects={program.player.effects} style={{ pointerEvents: 'none' }} />
      {phrase && <p className="phrase">{phrase}</p>}
      {notice && <output className="notice">{notice}</output>}
    </>
  );
}
