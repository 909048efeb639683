/*
 * Shows a switch between direct and indirect movement and a slider for the step size of the arrow
 * keys. The pane keeps no settings of its own: it shows `settings` and sends each change through
 * `onChange`. Refs to the pane and to the slider's section serve to move the focus and to link the
 * slider to its description.
 */
import { type KeyboardEvent, useEffect, useRef } from 'react';
import { classes, TavloSlider, TavloSwitch } from '#design';
import { type Direction, useFormatterOf } from '#i18n';
import { arrowStepLimits, type OverlaySettings } from '../settings/overlay-settings.ts';
import './panes.css';

interface Props {
  /** Prefix of the message ids and element ids. */
  name: 'revealer' | 'spotlight';
  settings: OverlaySettings;
  direction: Direction;
  /**
   * Gets only the changed field, such as `{ inputMode: 'direct' }`.
   */
  onChange: (patch: Partial<OverlaySettings>) => void;
}

/** The settings for moving an overlay. */
export function OverlayInteractionPane({ name, settings, direction, onChange }: Props) {
  const { formatMessage } = useFormatterOf();
  // For "spotlight", `movement.direct` becomes the message id
  // `spotlight.settings.movement.direct`.
  const text = (id: string, values?: Record<string, number>) => formatMessage({ id: `${name}.settings.${id}` }, values);
  // The step size is already in percent, so it goes into the message unscaled.
  const percent = (value: number) => text('percentage', { value });
  // The switch and the slider refer to their descriptions by these ids, so the paragraphs below
  // must carry the same ones.
  const directId = `${name}-direct-movement-description`;
  const stepId = `${name}-arrow-step-size-description`;

  const pane = useRef<HTMLDivElement>(null);
  // Holds the slider alone, so the first `input` in it is the slider's.
  const step = useRef<HTMLDivElement>(null);
  // The slider has no prop for this attribute of its input.
  useEffect(() => step.current?.querySelector('input')?.setAttribute('aria-describedby', stepId), [stepId]);

  // In the capture phase, because the slider would use the arrow key itself. Then a remote control without Tab couldn't
  // leave it.
  const moveFromStep = (event: KeyboardEvent) => {
    // The other keys still reach the slider, so its value can be changed with them.
    if (event.key !== 'ArrowUp') return;
    pane.current?.querySelector<HTMLElement>('[role="switch"]')?.focus();
    event.preventDefault();
    event.stopPropagation();
  };

  return (
    <div ref={pane} className="spotlight-interaction-pane">
      <div className="spotlight-movement-toggle">
        <TavloSwitch
          label={text('movement.direct')}
          labelPlacement="start"
          checked={settings.inputMode === 'direct'}
          inputProps={{ 'aria-describedby': directId }}
          onChange={(_, isDirect) => onChange({ inputMode: isDirect ? 'direct' : 'indirect' })}
        />
      </div>
      <p id={directId} className="spotlight-movement-description">
        {text('movement.direct.description')}
      </p>
      <div ref={step} className="spotlight-arrow-step-section" onKeyDownCapture={moveFromStep}>
        <TavloSlider
          className={classes('spotlight-arrow-step', name === 'revealer' && 'revealer-arrow-step')}
          label={text('movement.arrowStepSize')}
          {...arrowStepLimits}
          step={1}
          keyboardStep={5}
          value={settings.arrowStepSize}
          valueLabelDisplay="auto"
          valueLabelFormat={percent}
          getAriaLabel={() => text('movement.arrowStepSize')}
          getAriaValueText={percent}
          direction={direction}
          onChange={(_, value) => onChange({ arrowStepSize: Number(value) })}
        />
      </div>
      <p id={stepId} className="spotlight-movement-description">
        {text('movement.arrowStepSize.description')}
      </p>
    </div>
  );
}
