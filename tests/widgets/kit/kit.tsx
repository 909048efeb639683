/*
 * Renders a page on which the shared widget controls can be tried without a real widget. The
 * address decides what appears: a control bar with a settings panel, or a dialog with tabs, each
 * in either writing direction. The state lives in the two page components and goes down to the
 * controls as props, and their callbacks bring changes back. An output element shows the result as
 * text, either the number of rolls or the chosen colour.
 */
import { useCallback, useRef, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { RtlProvider } from '#design';
import { FormatterProvider } from '#i18n';
import {
  blurActiveElementWithin,
  ColourPicker,
  EdgeGlow,
  SettingsDropdownField,
  SettingsPanel,
  useRemoteControlKeys,
  useWidgetShortcuts,
  WidgetControlBar,
  WidgetSettingsDialog,
} from '#widgets/ui';

/** The controls of the widgets' kit as a widget puts them together: `?dir=rtl`, and `?dialog` for a widget that covers the screen. */
const asked = new URLSearchParams(location.search);
/**
 * Any value other than "rtl", or none, gives left-to-right.
 */
const dir = asked.get('dir') === 'rtl' ? 'rtl' : 'ltr';

const fruits = ['Apple', 'Banana', 'Cherry', 'Date', 'Elderberry', 'Fig'].map((label) => ({ value: label, label }));
const presets = ['#7D3F98', '#1573D4', '#008805', '#EB6A00', '#CB2A2A', '#282036', '#FFFFFF'].map((value) => ({
  value,
  label: value,
}));
const colourLabels = {
  group: 'Colour',
  custom: 'Custom colour',
  saturationValue: 'Saturation and brightness',
  hue: 'Hue',
  saturationValueText: (saturation: number, brightness: number) => `${saturation}, ${brightness}`,
  hueValueText: (hue: number) => `${hue} degrees`,
  navigationInstructions: 'Enter changes the colour',
  activeInstructions: 'The arrows change the colour',
  selected: (label: string) => `${label}, chosen`,
};

/**
 * The bar, the panel and the shortcuts share one open state, so a key and a click lead to the same
 * result. Each roll raises the count, which the output shows and which the glow gets as its pulse.
 */
function Panel() {
  const bar = useRef<HTMLDivElement>(null);
  const [open, setOpen] = useState(false);
  const [visible, setVisible] = useState(false);
  const [rolls, setRolls] = useState(0);
  const [fruit, setFruit] = useState('Banana');
  // The width is looked up at each render and nothing listens for changes, so a resized window
  // takes effect only with the next render.
  const wide = matchMedia('(min-width: 961px)').matches;
  const close = useCallback(() => setOpen(false), []);
  // The new count comes from the previous one and not from a captured value. The callback can
  // therefore stay the same for good, and two rolls before a render still count as two.
  const roll = useCallback(() => setRolls((rolls) => rolls + 1), []);
  useRemoteControlKeys();
  useWidgetShortcuts({
    controlBarRef: bar,
    showSettings: open,
    isBusy: false,
    closeSettings: close,
    primaryAction: roll,
    blurActiveElementWithin,
  });
  return (
    <main dir={dir}>
      <output>{rolls}</output>
      <EdgeGlow pulse={rolls} />
      <WidgetControlBar
        containerRef={bar}
        isVisible={visible}
        showSettings={open}
        isBusy={false}
        offsetForSettings={open && wide}
        toggleVisibilityAriaLabel="Show"
        primaryActionLabel="Roll"
        onToggleVisibility={() => setVisible(!visible)}
        onPrimaryAction={roll}
        onOpenSettings={() => setOpen(!open)}
      />
      <SettingsPanel isOpen={open} isWide={wide} onClose={close} blurActiveElementWithin={blurActiveElementWithin}>
        <SettingsDropdownField label="Fruit" value={fruit} options={fruits} onChange={setFruit} />
        <SettingsDropdownField label="Busy" value="Fig" options={fruits} disabled onChange={() => {}} />
      </SettingsPanel>
    </main>
  );
}

/**
 * The tab, the fruit and the colour are kept here and not in the dialog, which is removed from the
 * page when it closes. They are therefore still there when it opens again. The trigger's ref is
 * handed over so that the dialog knows the button it belongs to.
 */
function Dialog() {
  const trigger = useRef<HTMLButtonElement>(null);
  const [open, setOpen] = useState(false);
  const [tab, setTab] = useState('style');
  const [fruit, setFruit] = useState('Banana');
  const [colour, setColour] = useState('#7D3F98');
  // Built anew at each render, so the tab gets the current fruit and colour. The picker's form
  // depends on whether "overlay" is in the address, and no value is needed: "?dialog&overlay" is
  // enough.
  const style = (
    <>
      <SettingsDropdownField label="Fruit" value={fruit} options={fruits} activationRequired onChange={setFruit} />
      <ColourPicker
        value={colour}
        presets={presets}
        labels={colourLabels}
        direction={dir}
        customPickerPresentation={asked.has('overlay') ? 'overlay' : 'inline'}
        onChange={setColour}
      />
    </>
  );
  return (
    <main dir={dir}>
      <output>{colour}</output>
      <button ref={trigger} type="button" onClick={() => setOpen(true)}>
        Open
      </button>
      {open && (
        <WidgetSettingsDialog
          title="Settings"
          closeLabel="Close settings"
          tabs={[
            { id: 'style', label: 'Style', content: style },
            { id: 'interaction', label: 'Interaction', content: <input type="checkbox" aria-label="Direct" /> },
          ]}
          activeTab={tab}
          onActiveTabChange={setTab}
          onClose={() => setOpen(false)}
          triggerRef={trigger}
          openInput="keyboard"
          direction={dir}
          bottomOffset={88}
        />
      )}
    </main>
  );
}

// The direction also picks the locale, so "?dir=rtl" gives Arabic, while the labels written above
// stay English.
createRoot(document.querySelector('#root')!).render(
  <FormatterProvider locale={dir === 'rtl' ? 'ar' : 'en'} messages={{}}>
    <RtlProvider>{asked.has('dialog') ? <Dialog /> : <Panel />}</RtlProvider>
  </FormatterProvider>,
);
