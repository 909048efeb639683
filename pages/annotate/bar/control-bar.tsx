/*
 * Lays out the drawing toolbar from the store's state and turns presses into calls on
 * `annotateController` and on the capture, hide and close functions. The drawing state isn't kept
 * here: a press on a tool, colour or size goes to telemetry, then to the controller, and the bar
 * follows when the store changes. The active tool decides whether colour slots or eraser sizes
 * appear. As `compactStage` rises, groups of buttons move from the bar into the overflow popup,
 * which uses the same components.
 */
import { type KeyboardEvent, type PointerEvent, useState } from 'react';
import { classes, TavloLoading } from '#design';
import { type SuiteMessageId, useFormatter } from '#i18n/suite';
import { WhiteboardTool } from '#whiteboard';
import { telemetry } from '../../telemetry.ts';
import { captureScreen } from '../capture/screen-capture.ts';
import { closeAnnotate } from '../close-annotate.ts';
import { hideAnnotate } from '../hide-annotate.ts';
import { annotateController, useAnnotateStore } from '../store/index.ts';
import {
  type BrushSize,
  brushSizes,
  type ColorOption,
  ControlBarEvent,
  type ControlIcon,
  colorOptions,
  type Ink,
  optionNamesOf,
  rowOf,
  sendControlBarEvent,
  toBrushSizeName,
  toColorOptionName,
} from '../vocabulary/index.ts';
import { BrushSizeButton, BrushSizeOption } from './brush-size-button.tsx';
import { ColorPaletteButton } from './color-palette.tsx';
import { ControlButton, type PopupDirection } from './control-button.tsx';
import { PopupButton } from './popup-button.tsx';

interface ControlBarProps {
  /** How many buttons move to the overflow popup: 0 for none, 1 for some, 2 for more. */
  compactStage: 0 | 1 | 2;
  /**
   * Also sets the bar's orientation: 'left' or 'right' means a vertical bar, 'top' or 'bottom' a
   * horizontal one.
   */
  popupDirection: PopupDirection;
  /** `pointerId` is undefined when the bar is moved with the keyboard. */
  startDragging: (pointerId?: number) => void;
  /**
   * Runs on each release of Space and whenever the handle loses focus, even if no drag is under
   * way, so it has to accept being called without one.
   */
  stopDragging: () => void;
}

/**
 * The arrow function calls `track` on the `telemetry` object, so the method keeps its `this`.
 * Event names built from an ink, such as 'Pen Size', must belong to `ControlBarEvent` to compile.
 */
const track = (event: ControlBarEvent, properties?: Readonly<Record<string, string>>) =>
  sendControlBarEvent(event, (name, params) => telemetry.track(name, params), properties);

interface InkTool {
  tool: WhiteboardTool;
  id: string;
  icon: ControlIcon;
  label: SuiteMessageId;
  /**
   * The stem of the telemetry event names: 'Pen' yields 'Pen Clicked', 'Pen Size' and 'Pen Color'.
   * It isn't shown to the teacher, and changing it renames the events.
   */
  name: 'Pen' | 'Pencil' | 'Highlighter';
}

/**
 * The order of the keys is the order of the buttons on the bar. The `Record` type requires an
 * entry for each `Ink`.
 */
const inkTools: Readonly<Record<Ink, InkTool>> = {
  pen: { tool: WhiteboardTool.Pen, id: 'button-pen', icon: 'pen', label: 'controls.tools.pen', name: 'Pen' },
  pencil: {
    tool: WhiteboardTool.Pencil,
    id: 'button-pencil',
    icon: 'crayon',
    label: 'controls.tools.pencil',
    name: 'Pencil',
  },
  highlighter: {
    tool: WhiteboardTool.Highlighter,
    id: 'button-highlight',
    icon: 'highlight',
    label: 'controls.tools.highlight',
    name: 'Highlighter',
  },
};

/** The bar of buttons over the drawing layer. */
export function ControlBar({ compactStage, popupDirection, startDragging, stopDragging }: ControlBarProps) {
  const { formatMessage } = useFormatter();
  const { loading, showPencil } = useAnnotateStore(({ controls }) => controls);
  const tool = useAnnotateStore(({ editor }) => editor.tool);
  // Leaves out the pencil unless the store's `showPencil` is set. The pen and the highlighter stay
  // in either case.
  const shown = (Object.keys(inkTools) as Ink[]).filter((ink) => ink !== 'pencil' || showPencil);
  // Undefined while an eraser or another tool without an ink button is active, and also if the
  // pencil is active but not shown. No colour slots appear then.
  const current = shown.find((ink) => inkTools[ink].tool === tool);
  // Either eraser lights the one eraser button and shows the sizes, although pressing that button
  // selects `LocalEraser`.
  const isErasing = tool === WhiteboardTool.LocalEraser || tool === WhiteboardTool.GlobalEraser;
  // Stage 0 keeps all buttons on the bar. Stage 1 moves the theme and sheet buttons to the
  // overflow popup, and stage 2 moves undo and redo there too.
  const place = { tooltipPlacement: popupDirection };
  return (
    <div
      className="ControlBar"
      role="toolbar"
      aria-label={formatMessage({ id: 'tool.annotate' })}
      aria-orientation={popupDirection === 'left' || popupDirection === 'right' ? 'vertical' : 'horizontal'}
    >
      <Handle startDragging={startDragging} stopDragging={stopDragging} />
      {compactStage === 0 && (
        <>
          <ThemeToggleButton {...place} />
          <hr className="Divider" />
        </>
      )}
      {shown.map((ink) => (
        <InkButton key={ink} ink={ink} selected={ink === current} popupDirection={popupDirection} />
      ))}
      {current &&
        colorOptions.map((option) => (
          <ColorSlot key={`${current}${option}`} ink={current} option={option} popupDirection={popupDirection} />
        ))}
      {isErasing && <EraserSizes {...place} />}
      <ControlButton
        {...place}
        id="button-eraser"
        icon="eraser"
        label={formatMessage({ id: 'controls.tools.eraser' })}
        selected={isErasing}
        onClick={() => {
          track(ControlBarEvent.ERASER_CLICKED);
          annotateController.setTool(WhiteboardTool.LocalEraser);
        }}
      />
      {compactStage > 0 ? (
        <OverflowMenuButton hasHistory={compactStage === 2} popupDirection={popupDirection} />
      ) : (
        <SheetButtons {...place} />
      )}
      {compactStage < 2 && <HistoryButtons {...place} />}
      <hr className="Divider" />
      <ControlButton
        {...place}
        id="button-close"
        icon="close"
        label={formatMessage({ id: 'controls.action.close' })}
        onClick={closeAnnotate}
      />
      {loading && (
        <div className="ControlBar-loading">
          <TavloLoading size="medium" />
        </div>
      )}
    </div>
  );
}

/**
 * Lets the container choose the tooltip side: the bar passes its popup direction, the overflow
 * popup a side of its own.
 */
interface Placed {
  tooltipPlacement: PopupDirection;
}

/** The bar's handle: drag it with the pointer, or hold Space and use the arrow keys. */
function Handle({ startDragging, stopDragging }: Pick<ControlBarProps, 'startDragging' | 'stopDragging'>) {
  const { formatMessage } = useFormatter();
  const start = (event: PointerEvent) => {
    // Only the main mouse button, a touch or a pen contact starts a drag, since these report
    // button 0. A right click reports 2 and is ignored.
    if (event.button !== 0) return;
    // A touched element captures the pointer. Release it, so that the whole page gets the moves.
    (event.target as Element).releasePointerCapture(event.pointerId);
    startDragging(event.pointerId);
  };
  // Wraps an action for both key handlers. The events bubble up from the button inside, so the
  // surrounding element receives them.
  const onSpace = (act: () => void) => (event: KeyboardEvent) => {
    if (event.code !== 'Space') return;
    // Keeps Space from scrolling the page or clicking the button. This comes before the repeat
    // check because a held key keeps sending keydown events, and each of them would scroll. The
    // check then lets just the first one start the drag.
    event.preventDefault();
    if (!event.repeat) act();
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the button inside is what the keyboard reaches
    <div
      className="Handle"
      onPointerDown={start}
      onKeyDown={onSpace(() => startDragging())}
      onKeyUp={onSpace(stopDragging)}
      onBlur={stopDragging}
      onDragStart={(event) => event.preventDefault()}
    >
      <ControlButton
        id="button-handle"
        icon="handle"
        label={formatMessage({ id: 'controls.drag' })}
        tooltipDelay={Number.POSITIVE_INFINITY}
      />
    </div>
  );
}

/**
 * Sits on the bar at stage 0 and in the overflow popup at the other stages, never in both, so its
 * fixed id stays unique.
 */
function ThemeToggleButton(place: Placed) {
  const { formatMessage } = useFormatter();
  // The icon, label and report name the theme that a press switches to, not the present one: in
  // the dark theme they are the light ones.
  const isDark = useAnnotateStore(({ controls }) => controls.theme === 'dark');
  return (
    <ControlButton
      {...place}
      id="button-theme"
      icon={isDark ? 'lightMode' : 'darkMode'}
      label={formatMessage({ id: isDark ? 'controls.action.lightMode' : 'controls.action.darkMode' })}
      onClick={() => {
        track(ControlBarEvent.MENU_MODE, { [ControlBarEvent.MENU_MODE]: isDark ? 'Light' : 'Dark' });
        annotateController.controls.setTheme(isDark ? 'light' : 'dark');
      }}
    />
  );
}

function InkButton({ ink, selected, popupDirection }: { ink: Ink; selected: boolean; popupDirection: PopupDirection }) {
  const { formatMessage } = useFormatter();
  const { tool, id, icon, label, name } = inkTools[ink];
  // The key is built from the ink, so 'pen' reads `penThickness`. The store needs such a field for
  // each ink.
  const thickness = useAnnotateStore(({ toolConfig }) => toolConfig[`${ink}Thickness`]);
  const chooseSize = (size: BrushSize) => {
    // The event name doubles as the property key: a new pen size is sent as 'Pen Size' with a 'Pen
    // Size' property holding the size's name.
    track(`${name} Size`, { [`${name} Size`]: toBrushSizeName(size) });
    annotateController.setToolSize(tool, size);
  };
  return (
    <BrushSizeButton
      id={id}
      icon={icon}
      label={formatMessage({ id: label })}
      thickness={thickness}
      selected={selected}
      popupDirection={popupDirection}
      onSelect={() => {
        track(`${name} Clicked`);
        annotateController.setTool(tool);
      }}
      onSizeSelect={chooseSize}
    />
  );
}

interface ColorSlotProps {
  ink: Ink;
  option: ColorOption;
  popupDirection: PopupDirection;
}

/**
 * The bar keys each slot by ink and option, so choosing another ink mounts fresh slots and a
 * palette left open doesn't carry over to them.
 */
function ColorSlot({ ink, option, popupDirection }: ColorSlotProps) {
  const { formatMessage } = useFormatter();
  const { tool, id, name } = inkTools[ink];
  const color = useAnnotateStore((state) => state.color[`${ink}Color${option}`]);
  // The store holds one selected option per ink, so exactly the slot with that option shows as
  // pressed, and each ink remembers its own.
  const selected = useAnnotateStore((state) => state.color[`${ink}ColorSelectedIndex`] === option);
  const { label, word } = optionNamesOf(option);
  const report = { option: toColorOptionName(option), color };
  return (
    <ColorPaletteButton
      id={`${id}-color-${word}`}
      label={formatMessage({ id: label })}
      color={color}
      ink={ink}
      selected={selected}
      popupDirection={popupDirection}
      onSelect={() => {
        track(`${name} Color`, report);
        // Selecting a slot passes on the colour that it already has. Replacing the colour goes
        // through `setToolColorPreset` below, with the new colour and the same option.
        annotateController.setToolColor(tool, color, option);
      }}
      onColorChange={(chosen) => {
        track(`${name} Option Color Changed`, report);
        annotateController.setToolColorPreset(tool, chosen, option);
      }}
    />
  );
}

/**
 * The sizes are placed directly on the bar while an eraser is active, unlike those of the inks,
 * which open in a popup.
 */
function EraserSizes(place: Placed) {
  const thickness = useAnnotateStore(({ toolConfig }) => toolConfig.eraserThickness);
  return brushSizes.map((size) => (
    <BrushSizeOption
      {...place}
      key={size}
      id={`button-erase-size-${rowOf(size).key}`}
      size={size}
      selected={size === thickness}
      onSelect={() => {
        track(ControlBarEvent.ERASER_SIZE, { [ControlBarEvent.ERASER_SIZE]: toBrushSizeName(size) });
        annotateController.setToolSize(WhiteboardTool.LocalEraser, size);
      }}
    />
  ));
}

/** Buttons that apply to the whole drawing. */
function SheetButtons(place: Placed) {
  // These buttons are either on the bar or in the overflow popup, depending on the stage, so their
  // ids don't occur twice.
  const { formatMessage } = useFormatter();
  return (
    <>
      <ControlButton
        {...place}
        id="button-clear"
        icon="clear"
        label={formatMessage({ id: 'controls.action.clear' })}
        onClick={() => {
          track(ControlBarEvent.ERASE_ALL_CLICKED);
          annotateController.deleteDrawings();
        }}
      />
      <ControlButton
        {...place}
        id="button-visibility-hide"
        icon="visibility-off"
        label={formatMessage({ id: 'controls.action.hide' })}
        onClick={() => {
          track(ControlBarEvent.HIDE_SHOW, { [ControlBarEvent.HIDE_SHOW]: 'hide' });
          hideAnnotate();
        }}
      />
      <ControlButton
        {...place}
        id="button-screenshot"
        icon="camera"
        label={formatMessage({ id: 'controls.action.capture' })}
        onClick={() => {
          track(ControlBarEvent.ANNOTATIONS_SAVED);
          captureScreen('toolbar');
        }}
      />
    </>
  );
}

function HistoryButtons(place: Placed) {
  const { formatMessage } = useFormatter();
  // `ControlButton` ignores presses while it is disabled, so neither the event nor `undo` is sent
  // when `canUndo` is false. Redo works the same way.
  const canUndo = useAnnotateStore(({ editor }) => editor.canUndo);
  const canRedo = useAnnotateStore(({ editor }) => editor.canRedo);
  return (
    <>
      <ControlButton
        {...place}
        id="button-undo"
        icon="undo"
        label={formatMessage({ id: 'controls.action.undo' })}
        disabled={!canUndo}
        onClick={() => {
          track(ControlBarEvent.UNDO_CLICKED);
          annotateController.undo();
        }}
      />
      <ControlButton
        {...place}
        id="button-redo"
        icon="redo"
        label={formatMessage({ id: 'controls.action.redo' })}
        disabled={!canRedo}
        onClick={() => {
          track(ControlBarEvent.REDO_CLICKED);
          annotateController.redo();
        }}
      />
    </>
  );
}

/** The popup for buttons that don't fit on the bar. */
function OverflowMenuButton({ hasHistory, popupDirection }: { hasHistory: boolean; popupDirection: PopupDirection }) {
  // `hasHistory` is true only at stage 2. At stage 1 undo and redo are still on the bar, and
  // showing them here too would duplicate their ids.
  const { formatMessage } = useFormatter();
  // Opening doesn't depend on a selected tool, as it does for the inks. A press only opens the
  // popup, and closing comes through `onClose`.
  const [isOpen, setOpen] = useState(false);
  const isAbove = popupDirection === 'top' || popupDirection === 'bottom';
  // Tooltips go to the left of a popup above or below the bar, and on top for one at its side.
  // Without `as const` the value would widen to `string` and no longer fit `PopupDirection`.
  const place = { tooltipPlacement: isAbove ? 'left' : 'top' } as const;
  return (
    <PopupButton
      id="button-overflow"
      icon="more"
      label={formatMessage({ id: 'controls.action.overflow' })}
      popupDirection={popupDirection}
      open={isOpen}
      onClose={() => setOpen(false)}
      onClick={() => setOpen(true)}
      popupClassName={classes('overflow')}
      popup={
        <>
          <ThemeToggleButton {...place} />
          <SheetButtons {...place} />
          {hasHistory && <HistoryButtons {...place} />}
        </>
      }
    />
  );
}
