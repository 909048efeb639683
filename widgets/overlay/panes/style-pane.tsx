/*
 * Shows the controls for an overlay's fill, colour, decoration, pattern and opacity, and links
 * them into one path for the arrow keys. From top to bottom the path runs from the tab to the fill
 * dropdown, then to the colours and decorations or to the patterns, then to the opacity slider and
 * on to `children`. Each control handles the keys inside itself, and the handlers here choose the
 * next stop when the focus leaves it. Stops are found by selector within the pane. Values come
 * from `settings`, and changes go out as patches.
 */
import { type KeyboardEvent, type ReactNode, useRef } from 'react';
import { classes, TavloSlider } from '#design';
import { type Direction, useFormatterOf } from '#i18n';
import { ColourPicker, SettingsDropdownField } from '#widgets/ui';
import { colourPresets } from '../settings/colour-presets.ts';
import {
  type DecorationChoice,
  type DecorationId,
  emojiFontStack,
  resolveDecoration,
} from '../settings/decorations.ts';
import { type OverlaySettings, opacityPatch, overlayOpacity } from '../settings/overlay-settings.ts';
import { patternAssets, patternIds } from '../settings/patterns.ts';
import { Choices } from './choices.tsx';
import spectrum from './color-spectrum.png';
import './panes.css';

interface Props {
  /** Prefix of the message ids. */
  name: 'revealer' | 'spotlight';
  /** Message id of the label for the kind of fill. */
  fillMessage: string;
  settings: OverlaySettings;
  /**
   * May be empty. The path then leads from the colours straight to the opacity.
   */
  decorations: readonly DecorationChoice[];
  direction: Direction;
  onChange: (patch: Partial<OverlaySettings>) => void;
  /**
   * `id` is null when the selected decoration is pressed again. `label` is the translated name of
   * the pressed one in both cases.
   */
  onDecorationChange: (id: DecorationId | null, label: string) => void;
  /** Shown below the opacity slider. Arrow keys lead to it from there, and `focusOnOpacity` leads back. */
  children?: (focusOnOpacity: () => boolean) => ReactNode;
}

/** The settings for the appearance of an overlay. All controls can be reached with the arrow keys alone. */
export function OverlayStylePane(props: Props) {
  const { name, fillMessage, settings, decorations, direction, onChange, onDecorationChange, children } = props;
  const { formatMessage, formatNumber } = useFormatterOf();
  // For "revealer", `opacity` becomes `revealer.settings.opacity`. `fillMessage` doesn't go
  // through this, as it is a complete id.
  const text = (id: string, values?: Record<string, string | number>) =>
    formatMessage({ id: `${name}.settings.${id}` }, values);
  const selected = (label: string) => text('selectedChoice', { label });
  // Takes a whole percentage, while the settings use a fraction. The slider shows 0.29 as 29,
  // where rounding removes the error of the multiplication, and hands 29 back to `opacityPatch` as
  // 0.29.
  const percent = (value: number) => text('percentage', { value });

  const pane = useRef<HTMLDivElement>(null);
  // The result tells whether the element exists, not whether it took the focus. Callers use it to
  // try another stop or to leave the key to the control. An element in the hidden variant would be
  // found too, so callers choose the selector by `isSolid`.
  const focusOn = (selector: string) => {
    const element = pane.current?.querySelector<HTMLElement>(selector);
    element?.focus();
    return element !== null && element !== undefined;
  };
  const focusOnFill = () => focusOn(FILL);
  const focusOnOpacity = () => focusOn(OPACITY);
  const isSolid = settings.backgroundStyle === 'solid';
  // This one is shown as selected, and pressing it again clears the decoration.
  const decoration = resolveDecoration(settings.decoration, decorations);

  const moveFromFill = (event: KeyboardEvent) => {
    const { key, target } = event;
    // Comes before the check of the target, so these two keys stay within the dropdown wherever in
    // it they were pressed.
    if (key === 'Enter' || key === ' ') event.stopPropagation();
    // Arrow keys move on only from the trigger itself, and only if the dropdown hasn't used the
    // key already.
    if (!(target as Element).matches(FILL) || event.defaultPrevented) return;
    if (key === 'ArrowUp') focusOnTabOf(pane.current);
    else if (key === 'ArrowDown') focusOn(isSolid ? SELECTED_SWATCH : '[data-pattern-choice]');
    else return;
    event.preventDefault();
    event.stopPropagation();
  };
  // In the capture phase, because the slider would use the key to change the opacity.
  const moveFromOpacity = (event: KeyboardEvent) => {
    const { key } = event;
    // `focusOn` runs only for the matching key. It fails if there are no decorations above or no
    // selected shape below, and then the slider gets the key and changes the opacity.
    const isMoved =
      (key === 'ArrowUp' && focusOn(isSolid ? ROVING_DECORATION : ROVING_PATTERN)) ||
      (key === 'ArrowDown' && focusOn('[data-shape-choice][aria-checked="true"]'));
    if (!isMoved) return;
    event.preventDefault();
    event.stopPropagation();
  };

  return (
    <div ref={pane} className="spotlight-style-pane">
      {/* biome-ignore lint/a11y/noStaticElementInteractions: handles the keys of the dropdown inside */}
      <div className="spotlight-style-dropdown" onKeyDown={moveFromFill}>
        <SettingsDropdownField
          label={formatMessage({ id: fillMessage })}
          value={settings.backgroundStyle}
          options={[
            { value: 'solid', label: text('solidColour') },
            { value: 'pattern', label: text('pattern') },
          ]}
          activationRequired
          onChange={(backgroundStyle) => onChange({ backgroundStyle })}
        />
      </div>
      <div className="spotlight-style-variants">
        <Variant style="solid" isShown={isSolid}>
          <div className="spotlight-colour-section">
            <ColourPicker
              value={settings.backgroundColor}
              presets={colourPresets.map(({ label, value }) => ({ value, label: text(`colour.${label}`) }))}
              columns={6}
              customSwatchImageSrc={spectrum}
              customPickerPresentation="overlay"
              direction={direction}
              labels={{
                group: text('colour'),
                custom: text('colour.custom'),
                saturationValue: text('colour.saturationValue'),
                hue: text('colour.hue'),
                saturationValueText: (saturation, brightness) =>
                  text('colour.saturationValueText', { saturation, brightness }),
                hueValueText: (hue) => text('colour.hueValueText', { hue }),
                navigationInstructions: text('slider.navigationInstructions'),
                activeInstructions: text('slider.activeInstructions'),
                selected,
              }}
              onChange={(backgroundColor) => onChange({ backgroundColor })}
              onNavigateOut={(side) => {
                // Without decorations there is no such button, so the focus goes on to the slider.
                if (side === 'before') focusOnFill();
                else if (!focusOn(ROVING_DECORATION)) focusOnOpacity();
              }}
            />
          </div>
          <Choices
            name="decoration"
            kind="toggle"
            legend={text('decoration')}
            choices={decorations.map(({ id, glyph, label }) => ({
              id,
              label: text(`decoration.${label}`),
              picture: (
                <span aria-hidden style={{ fontFamily: emojiFontStack }}>
                  {glyph}
                </span>
              ),
            }))}
            current={decoration}
            columns={6}
            selected={selected}
            direction={direction}
            onChoose={(id, label) => onDecorationChange(id === decoration ? null : id, label)}
            onNavigateOut={(side) => (side === 'before' ? focusOn(SELECTED_SWATCH) : focusOnOpacity())}
          />
        </Variant>
        <Variant style="pattern" isShown={!isSolid}>
          <Choices
            name="pattern"
            kind="radio"
            legend={text('pattern')}
            isLegendHidden
            choices={patternIds.map((id, index) => ({
              id,
              label: `${text('pattern')} ${formatNumber(index + 1)}`,
              picture: <img src={patternAssets[id].thumbnailUrl} alt="" />,
            }))}
            current={settings.pattern}
            columns={3}
            selected={selected}
            direction={direction}
            onChoose={(pattern) => onChange({ pattern })}
            onNavigateOut={(side) => (side === 'before' ? focusOnFill() : focusOnOpacity())}
          />
        </Variant>
      </div>
      <div className="spotlight-opacity-section" onKeyDownCapture={moveFromOpacity}>
        <TavloSlider
          className={classes('spotlight-opacity', name === 'revealer' && 'revealer-opacity')}
          label={text('opacity')}
          min={0}
          max={100}
          step={1}
          keyboardStep={5}
          value={Math.round(overlayOpacity(settings) * 100)}
          valueLabelDisplay="auto"
          valueLabelFormat={percent}
          getAriaLabel={() => text('opacity')}
          getAriaValueText={percent}
          direction={direction}
          onChange={(_, value) => onChange(opacityPatch(settings, Number(value) / 100))}
        />
      </div>
      {children?.(focusOnOpacity)}
    </div>
  );
}

/**
 * These selectors depend on the class names and attributes that the controls render. If one of
 * those changes, `focusOn` finds nothing and that step of the path is lost without an error.
 */
const FILL = '.interactive-dropdown-trigger';
const SELECTED_SWATCH = '.widget-colour-picker__swatch[aria-pressed="true"]';
/**
 * `Choices` gives `tabindex="0"` to the button that last had the focus, or else to the selected or
 * first one, so the focus returns there.
 */
const ROVING_DECORATION = '[data-decoration-choice][tabindex="0"]';
const ROVING_PATTERN = '[data-pattern-choice][tabindex="0"]';
/**
 * The class is on the wrapper of the slider, but the input inside it takes the focus.
 */
const OPACITY = '.spotlight-opacity input';

/** Both kinds of fill are in the same place, so that the pane keeps its size. The hidden one can't be used. */
function Variant({ style, isShown, children }: { style: string; isShown: boolean; children: ReactNode }) {
  // The hidden children stay mounted, so their state outlasts a change of the fill. `inert` keeps
  // the focus and clicks away from them.
  return (
    <div data-style-variant={style} className={classes(isShown && 'is-active')} aria-hidden={!isShown} inert={!isShown}>
      {children}
    </div>
  );
}

/**
 * Finds the tab through the panel around the pane, whose `aria-labelledby` must hold the id of
 * that tab alone. Outside such a panel the focus stays where it is.
 */
function focusOnTabOf(pane: Element | null): void {
  const tab = pane?.closest('[role="tabpanel"]')?.getAttribute('aria-labelledby');
  if (tab) document.getElementById(tab)?.focus();
}
