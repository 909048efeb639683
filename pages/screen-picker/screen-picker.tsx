/*
 * Shows the capture sources from the store as a grid of thumbnails and reports the chosen one by
 * its id. The route component supplies callbacks that reach the main process, and the picker
 * itself knows only those callbacks, so it can be rendered with empty functions. On each render
 * the sources are first named, then those without a thumbnail are dropped, and the rest become
 * options for mouse and keyboard. Choosing or closing changes nothing here: the picker only calls
 * back.
 */
import styled from '@emotion/styled';
import { type KeyboardEvent, useEffect, useRef } from 'react';
import type { CaptureSource } from '#bridge';
import { QUILVANE_BLUE, QUILVANE_NEUTRAL_GREY_100, QUILVANE_NEUTRAL_WHITE, TavloTypography } from '#design';
import { useFormatter } from '#i18n/suite';
import { bridged } from '../bridged-window.ts';
import { useDeskhostMessageHooks, useLocalization, useNativeMessages } from '../messages/index.ts';
import { useAppStore } from '../store/index.ts';
import closeIcon from './close.svg';

/** Connects the screen picker to the main process. Outside the suite its actions do nothing. */
export default function ZTScreenPickerRoute() {
  useDeskhostMessageHooks();
  const { deskhost } = bridged;
  return (
    <ZTScreenPicker
      localizationData={(texts) => deskhost?.localizationData(texts)}
      onMessageInterfaceReady={() => deskhost?.messageInterfaceReady()}
      onZTSourceItemClick={(id) => deskhost?.ztSourceItemClick(id)}
      onZTScreenPickerClose={() => deskhost?.ztScreenPickerClose()}
    />
  );
}

interface ZTScreenPickerProps {
  localizationData(texts: Readonly<Record<string, string>>): void;
  onMessageInterfaceReady(): void;
  /**
   * Receives the id exactly as it stands in the store, such as `window:7`, and not the translated
   * name.
   */
  onZTSourceItemClick(sourceId: string): void;
  onZTScreenPickerClose(): void;
}

/** Lets the teacher choose the screen or window that the whiteboard may capture. */
export function ZTScreenPicker(props: ZTScreenPickerProps) {
  useLocalization(props);
  useNativeMessages(props);
  const { formatMessage } = useFormatter();
  // Naming comes before filtering, so a hidden screen keeps its number. If the first of two
  // screens has no thumbnail, the other is still shown as number 2.
  const sources = useNamedSources().filter(({ thumbnail }) => thumbnail !== '');
  const root = useRef<HTMLElement>(null);
  // Key events reach the Escape handler only from an element inside the page, so the page takes
  // the focus at mount. `tabIndex={-1}` allows this without adding a tab stop. The empty
  // dependency list keeps later updates of the sources from pulling the focus away from an option.
  useEffect(() => root.current?.focus(), []);
  const close = props.onZTScreenPickerClose;
  return (
    <Page ref={root} tabIndex={-1} onKeyUp={({ key }) => key === 'Escape' && close()}>
      <div className="card">
        <header>
          <TavloTypography variant="subtitleB" componentType="h1">
            {formatMessage({ id: 'zt.screenPicker.title' })}
          </TavloTypography>
          <button type="button" onClick={close}>
            <img src={closeIcon} width={24} height={24} alt="Close" draggable={false} />
          </button>
        </header>
        <div className="sources" role="listbox" aria-label={formatMessage({ id: 'zt.screenPicker.title' })}>
          {sources.map(({ id, name, thumbnail, appIcon }) => (
            <div
              key={id}
              role="option"
              aria-selected={false}
              aria-label={name}
              tabIndex={0}
              onClick={() => props.onZTSourceItemClick(id)}
              onKeyDown={onPress(() => props.onZTSourceItemClick(id))}
            >
              <img src={thumbnail} width={200} height={116} alt="" draggable={false} />
              <span>
                {appIcon && <img src={appIcon} width={16} height={16} alt="" />}
                <TavloTypography variant="small">{name}</TavloTypography>
              </span>
            </div>
          ))}
        </div>
      </div>
    </Page>
  );
}

/** Returns the sources with names. Windows have their own titles, and screens get one in the teacher's language. */
function useNamedSources(): readonly CaptureSource[] {
  const { formatMessage } = useFormatter();
  const sources = useAppStore((state) => state.ztsource.sourceState);
  const screens = sources.filter(({ id }) => id.startsWith('screen:'));
  return sources.map((source) => {
    // `indexOf` compares by identity, which works because `screens` holds the same objects as
    // `sources`. For a screen, a window and a second screen the numbers are 1, 0 and 2, where 0
    // means "not a screen".
    const number = screens.indexOf(source) + 1;
    if (number === 0) return source;
    const id = screens.length === 1 ? 'zt.screenPicker.entireScreen' : 'zt.screenPicker.screen';
    // Makes a copy, because the source belongs to the store and must not be changed during
    // rendering.
    return { ...source, name: formatMessage({ id }, { number }) };
  });
}

/**
 * Gives the options, which are plain `div` elements, the keys of a native button. `preventDefault`
 * stops the space bar from scrolling the list. Other keys return before it, so Tab still moves the
 * focus.
 */
function onPress(press: () => void) {
  return (event: KeyboardEvent) => {
    if (event.key !== 'Enter' && event.key !== ' ') return;
    event.preventDefault();
    press();
  };
}

/**
 * Reaches 4px beyond the element: 2px offset and 2px line. The list's padding of 4px leaves just
 * this room, and with less its scrolling would cut the ring off.
 */
const focusRing = { outline: `2px solid ${QUILVANE_BLUE}`, outlineOffset: 2 };

/**
 * The sizes depend on each other. Three columns of 200px, two gaps of 8px and the list's padding
 * make 624px, which fits into the card's 680px. Two rows take 2 × 174 + 8 + 8 = 364px of the
 * list's 372px, so a third row makes it scroll.
 */
const Page = styled.main({
  display: 'grid',
  placeItems: 'center',
  height: '100vh',
  outline: 'none',
  '& .card': {
    boxSizing: 'border-box',
    width: 'min(680px, 100vw)',
    height: 462,
    padding: '24px 0 16px',
    borderRadius: 12,
    background: QUILVANE_NEUTRAL_WHITE,
    // The window ends at the sides of the card, and would cut off a wider shadow.
    border: '1px solid rgb(0 0 0 / 25%)',
    boxShadow: '0 8px 10px -8px rgb(0 0 0 / 50%)',
  },
  '& header': { display: 'flex', justifyContent: 'space-between', padding: '0 28px 16px' },
  '& h1': { margin: 0 },
  '& button': { height: 24, padding: 0, border: 0, borderRadius: 4, background: 'none', cursor: 'pointer' },
  '& button:focus-visible': focusRing,
  '& .sources': {
    boxSizing: 'border-box',
    display: 'grid',
    gridTemplateColumns: 'repeat(3, 200px)',
    gap: 8,
    alignContent: 'start',
    justifyContent: 'center',
    height: 372,
    padding: 4,
    overflowY: 'auto',
  },
  '& [role=option]': { width: 200, height: 174, borderRadius: 8, cursor: 'pointer' },
  '& [role=option]:hover': { background: QUILVANE_NEUTRAL_GREY_100 },
  '& [role=option]:focus-visible': focusRing,
  '& [role=option] > img': {
    display: 'block',
    objectFit: 'contain',
    borderRadius: 8,
    background: QUILVANE_NEUTRAL_GREY_100,
    // Inside the edge of the picture, so that a white window has a visible border.
    outline: '1px solid rgb(0 0 0 / 20%)',
    outlineOffset: -1,
  },
  '& [role=option] > span': { display: 'flex', alignItems: 'center', gap: 8, padding: '10px 8px' },
  '& [role=option] .TavloTypography-root': { overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap' },
});
