import { type ReactNode, type RefObject, useRef } from 'react';
import { type Direction, VisuallyHidden } from '#design';
import { useFormatter } from '#i18n';
import { LaunchTooltip } from './launch-tooltip.tsx';
import { choiceColours } from './overlay-colours.ts';
import { Toolbar, ToolbarButton } from './toolbar.tsx';
import './overlay-page.css';

interface Props {
  /** Begins the message ids, the class names and the element ids. */
  name: string;
  locale: string;
  direction: Direction;
  root: RefObject<HTMLDivElement | null>;
  /** What the keys do now. */
  instructions: string;
  /** What a screen reader shall say; each text has a region of its own. */
  announcements: readonly string[];
  isTooltipOpen: boolean;
  onClose: () => void;
  /** The overlay; none while the page starts. */
  children: ReactNode;
}

/** An overlay with what surrounds it: the toolbar, the settings, the first hint and what a screen reader is told. */
export function OverlayPage({
  name,
  locale,
  direction,
  root,
  instructions,
  announcements,
  isTooltipOpen,
  onClose,
  children,
}: Props) {
  const { formatMessage } = useFormatter();
  const settingsButton = useRef<HTMLButtonElement>(null);
  return (
    <div ref={root} className={`${name}-app`} lang={locale} dir={direction} style={choiceColours}>
      {children}
      <VisuallyHidden id={`${name}-instructions`}>{instructions}</VisuallyHidden>
      {announcements.map((announcement, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the regions stay, only their texts change
        <VisuallyHidden key={index} role="status" aria-live="polite" aria-atomic>
          {announcement}
        </VisuallyHidden>
      ))}
      <LaunchTooltip
        id={`${name}-launch-tooltip`}
        title={formatMessage({ id: `${name}.launch.tooltip` })}
        open={isTooltipOpen}
      />
      <Toolbar>
        <ToolbarButton
          ref={settingsButton}
          label={formatMessage({ id: `${name}.control.settings` })}
          icon="S"
          onClick={() => {}}
        />
        <ToolbarButton label={formatMessage({ id: `${name}.control.close` })} icon="X" onClick={onClose} />
      </Toolbar>
    </div>
  );
}
