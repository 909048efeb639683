/*
 * Lets the user pick any colour with two controls, one for saturation and brightness and one for
 * the hue. The hook holds whether the panel is open and which control is active, and its key
 * handler must be attached to an ancestor of the panel in the React tree. The component draws the
 * controls and marks each with a data attribute, by which the handler recognises where a key was
 * pressed. Neither part stores the colour: a key or the area reports a new one through onChange,
 * and it comes back as a prop.
 */
import {
  type CSSProperties,
  type FocusEvent,
  type KeyboardEvent,
  type PointerEvent,
  useEffect,
  useRef,
  useState,
} from 'react';
import { createPortal } from 'react-dom';
import { HsvArea, type HsvColour } from '#design';
import type { Direction } from '#i18n';
import { cycleFocus } from '../focusable.ts';
import { ColourPickerArrowKeys, type ColourPickerLabels } from './labels.ts';

const controls = ['saturation', 'hue'] as const;
type Control = (typeof controls)[number];

interface PanelOptions {
  colour: HsvColour;
  onChange: (colour: HsvColour) => void;
  direction: Direction;
  /** Whether the panel covers the page and traps the focus. */
  modal: boolean;
  onClosed: () => void;
}

type CustomPanel = ReturnType<typeof useCustomPanel>;

/**
 * State and keys of the custom colour panel. Arrow keys move between its two controls. After Enter or Space they change
 * the colour, until Escape, Backspace, Enter or Space is pressed.
 */
export function useCustomPanel({ colour, onChange, direction, modal, onClosed }: PanelOptions) {
  const [isOpen, setOpen] = useState(false);
  const [active, setActive] = useState<Control>();

  // Runs onClosed before React renders again, so the caller can move the focus while the panel
  // still exists. Otherwise removing the focused control would drop the focus to the page's body.
  const close = () => {
    setActive(undefined);
    setOpen(false);
    onClosed();
  };

  const handleKey = (event: KeyboardEvent) => {
    const { key } = event;
    // The target can be an element inside a control. Both values are missing when the key comes
    // from a swatch.
    const element = (event.target as Element).closest<HTMLElement>('[data-colour-picker-control]');
    const control = element?.dataset.colourPickerControl as Control | undefined;
    const isBack = key === 'Escape' || key === 'Backspace';
    const isPress = key === 'Enter' || key === ' ';
    // While closed, no key is taken, so Enter still reaches the custom swatch and opens the panel.
    if (!isOpen) return;
    // With an active control, the key only ends the change. Inline, that holds only if the key
    // comes from that control; in the overlay, its origin doesn't matter.
    if (isBack && !(active && (modal || control === active))) {
      close();
    } else if (isBack || (isPress && control && control === active)) {
      setActive(undefined);
    } else if (isPress && control) {
      setActive(control);
    } else if (key === 'Tab' && modal) {
      cycleFocus(controlsBeside(element), event.shiftKey ? -1 : 1);
    } else if (control && ColourPickerArrowKeys.has(key)) {
      // A control implies an element, hence the assertion below. Arrows change the colour only on
      // the active control and otherwise move the focus.
      if (control === active) onChange(adjust(colour, control, key));
      else moveBetween(controlsBeside(element), element!, key, direction);
    } else return;
    // Reached only by keys handled above. As the picker listens in the capture phase, stopping
    // here keeps them from the swatches and from a surrounding dialog, which would also react to
    // Escape.
    event.preventDefault();
    event.stopPropagation();
  };

  return { isOpen, open: () => setOpen(true), close, active, setActive, handleKey, modal };
}

interface Props {
  id: string;
  panel: CustomPanel;
  colour: HsvColour;
  labels: ColourPickerLabels;
  direction: Direction;
  look: CSSProperties;
  onChange: (colour: HsvColour) => void;
}

export function ColourPickerCustomPanel({ id, panel, colour, labels, direction, look, onChange }: Props) {
  const root = useRef<HTMLDivElement>(null);
  const { active, modal } = panel;
  const instructionsId = `${id}-instructions`;

  // The panel is mounted anew for each opening, so this runs once per opening and not after each
  // colour change.
  useEffect(() => root.current?.querySelector<HTMLElement>('[data-colour-picker-control]')?.focus(), []);

  const control = (name: Control, now: number, max: number, valueText: string, label: string) => ({
    'data-colour-picker-control': name,
    'aria-label': label,
    'aria-valuenow': Math.round(now),
    'aria-valuemin': 0,
    'aria-valuemax': max,
    'aria-valuetext': valueText,
    'aria-describedby': instructionsId,
    // Focusing the other control ends a change in progress, so the active control is the one with
    // the focus.
    onFocus: () => {
      if (active !== name) panel.setActive(undefined);
    },
    // Focus moving between elements inside the same control doesn't end the change.
    onBlur: ({ currentTarget, relatedTarget }: FocusEvent) => {
      if (active === name && !currentTarget.contains(relatedTarget)) panel.setActive(undefined);
    },
  });

  const { hue, saturation, value } = colour;
  const content = (
    <div
      ref={root}
      id={id}
      className="widget-colour-picker__custom-panel"
      data-picker-mode={active ? 'active' : 'navigation'}
      {...(modal && { role: 'dialog', 'aria-modal': true, 'aria-label': labels.custom })}
    >
      <div id={instructionsId} className="widget-colour-picker__instructions" role="status" aria-live="polite">
        {active ? labels.activeInstructions : labels.navigationInstructions}
      </div>
      <HsvArea
        colour={colour}
        onChange={onChange}
        areaProps={control(
          'saturation',
          saturation,
          100,
          labels.saturationValueText(Math.round(saturation), Math.round(value)),
          labels.saturationValue,
        )}
        hueProps={control('hue', hue, 360, labels.hueValueText(Math.round(hue)), labels.hue)}
      />
    </div>
  );
  if (!modal) return content;

  const closeOutside = (event: PointerEvent) => {
    if (event.target !== event.currentTarget) return;
    // Otherwise the press would move the focus away from the swatch, which has just got it.
    event.preventDefault();
    panel.close();
  };
  // Outside the fieldset, the panel no longer inherits its direction and custom properties, so
  // both are set again here.
  return createPortal(
    <div className="widget-colour-picker__overlay" dir={direction} style={look} onPointerDown={closeOutside}>
      {content}
    </div>,
    document.body,
  );
}

/**
 * The hue may leave the range from 0 to 360, for example 0 - 18 = -18, and onChange has to wrap
 * it. Saturation and brightness stop at their limits: 98 + 5 gives 100.
 */
function adjust(colour: HsvColour, control: Control, key: string): HsvColour {
  const sign = key === 'ArrowUp' || key === 'ArrowRight' ? 1 : -1;
  if (control === 'hue') return { ...colour, hue: colour.hue + sign * 18 };
  const part = key === 'ArrowUp' || key === 'ArrowDown' ? 'value' : 'saturation';
  return { ...colour, [part]: Math.min(Math.max(colour[part] + sign * 5, 0), 100) };
}

/**
 * Returns the controls in document order, or an empty list if the key came from outside the panel.
 */
function controlsBeside(element: Element | null): HTMLElement[] {
  const panel = element?.closest('.widget-colour-picker__custom-panel');
  return [...(panel?.querySelectorAll<HTMLElement>('[data-colour-picker-control]') ?? [])];
}

/** Moves the focus to the next or previous element. Doesn't wrap around. */
function moveBetween(elements: HTMLElement[], from: HTMLElement, key: string, direction: Direction): void {
  // On a right-to-left page the left arrow leads forwards. Beyond either end the index finds no
  // element, and the focus stays.
  const forwards = key === 'ArrowDown' || key === (direction === 'rtl' ? 'ArrowLeft' : 'ArrowRight');
  const index = elements.indexOf(from);
  elements[index + (forwards ? 1 : -1)]?.focus();
}
