import { useEffect, useRef } from 'react';
import { getArgument, WindowArgument } from '#common';
import { classes } from '#design';
import { useFormatter } from '#i18n/suite';
import { bridged } from '../../bridged-window.ts';
import { annotate } from '../../launcher/tools/annotate.tsx';
import { renderControlIcon } from '../vocabulary/control-icons.tsx';
import './mini-bar.css';

/** The small bar that is visible while Annotate is hidden. Its button shows Annotate again. */
export default function AnnotateMiniBar() {
  const { formatMessage } = useFormatter();
  const eye = useRef<HTMLButtonElement>(null);
  const theme = getArgument(bridged, WindowArgument.ANNOTATE_THEME) === 'light' ? 'light' : 'dark';
  useEffect(() => {
    const focusEye = () => eye.current?.focus();
    focusEye();
    window.addEventListener('focus', focusEye);
    return () => window.removeEventListener('focus', focusEye);
  }, []);
  return (
    <div id="mini-bar" className={classes('miniBarBackground', theme)} role="presentation">
      <span id="start-icon" className="miniBarItem">
        {renderControlIcon('handle')}
      </span>
      <span id="annotate-icon" className="miniBarItem">
        <annotate.icon width={24} height={24} />
      </span>
      <span id="split-icon" />
      <button
        ref={eye}
        type="button"
        id="eye-button"
        className="eyeButton"
        aria-label={`${formatMessage({ id: 'controls.action.show' })} ${formatMessage({ id: 'tool.annotate' })}`}
        onClick={() => bridged.deskhost?.openAnnotate()}
      >
        {renderControlIcon('visibility')}
      </button>
    </div>
  );
}
