import undo from '@mdi/svg/svg/arrow-u-left-top.svg';
import redo from '@mdi/svg/svg/arrow-u-right-top.svg';
import close from '@mdi/svg/svg/close.svg';
import more from '@mdi/svg/svg/dots-vertical.svg';
import handle from '@mdi/svg/svg/drag-vertical.svg';
import eraser from '@mdi/svg/svg/eraser.svg';
import visibilityOff from '@mdi/svg/svg/eye-off-outline.svg';
import visibility from '@mdi/svg/svg/eye-outline.svg';
import pen from '@mdi/svg/svg/fountain-pen-tip.svg';
import crayon from '@mdi/svg/svg/lead-pencil.svg';
import highlight from '@mdi/svg/svg/marker.svg';
import shareStop from '@mdi/svg/svg/monitor-off.svg';
import camera from '@mdi/svg/svg/monitor-screenshot.svg';
import share from '@mdi/svg/svg/monitor-share.svg';
import clear from '@mdi/svg/svg/trash-can-outline.svg';
import download from '@mdi/svg/svg/tray-arrow-down.svg';
import darkMode from '@mdi/svg/svg/weather-night.svg';
import lightMode from '@mdi/svg/svg/white-balance-sunny.svg';
import type { CSSProperties, ReactNode } from 'react';

import './control-icons.css';

const glyphs = {
  handle,
  close,
  download,
  share,
  'share-stop': shareStop,
  clear,
  crayon,
  pen,
  eraser,
  highlight,
  visibility,
  'visibility-off': visibilityOff,
  camera,
  undo,
  redo,
  more,
  darkMode,
  lightMode,
};

/** "desktop": the button shows its children instead. */
export type ControlIcon = keyof typeof glyphs | 'desktop';

/** Renders an icon in the text's colour. */
export function renderControlIcon(name: ControlIcon | undefined, fallback?: ReactNode): ReactNode {
  if (!name || name === 'desktop') return fallback;
  return <i className="ControlIcon" style={{ '--glyph': `url("${glyphs[name]}")` } as CSSProperties} />;
}
