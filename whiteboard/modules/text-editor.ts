/*
 * Shows the format of the text in the engine as fields, and passes changes on to it. Reading goes
 * through the text's state, which may be absent, so each field has a fallback. Writing calls the
 * engine's setters and touches no field here; one notification from the engine then concerns all
 * the fields at once.
 */
import {
  black,
  blackHex,
  colorToHex,
  type EngineColor,
  hexToColor,
  NotificationDomain,
  TextAlignment,
  TextNotification,
  type TextState,
} from '#platform/engine';
import type { ProjectContext } from '../project-context.ts';
import { initialStateOf, moduleOf } from './domain-module.ts';
import type { Field, StateOf, WritableField } from './fields.ts';

/**
 * The properties whose value can be taken over as it is. Alignment is wrapped in an object, and
 * the two colours are declared below with their own way of writing.
 */
type Plain = Exclude<keyof TextState, 'alignment' | 'textColor' | 'backgroundColor'>;

/** A property of the selected text. */
function format<Name extends Plain>(
  name: Name,
  fallback: TextState[Name],
  initial = fallback,
): Field<ProjectContext, TextState[Name]> {
  // Gives undefined when there is no text or no state. It has no write, so fields that can be set
  // add one, as font and size do.
  return { read: ({ text }) => text?.state?.[name], fallback, initial };
}

const font: WritableField<ProjectContext, string> = {
  ...format('font', ''),
  write: ({ text }, value) => text?.setFont(value),
};

/**
 * Starts at 12, while its fallback is 0.
 */
const size: WritableField<ProjectContext, number> = {
  ...format('size', 0, 12),
  write: ({ text }, value) => text?.setSize(value),
};

/**
 * The engine wraps the alignment as { value }, so reading unwraps it and writing wraps it again.
 */
const alignment: WritableField<ProjectContext, TextAlignment> = {
  read: ({ text }) => text?.state?.alignment.value,
  write: ({ text }, value) => text?.setAlignment({ value }),
  fallback: TextAlignment.Left,
  initial: TextAlignment.Left,
};

const textColor: WritableField<ProjectContext, EngineColor> = {
  read: ({ text }) => text?.state?.textColor,
  write: ({ text }, color) => text?.setTextColor(color),
  fallback: black,
  initial: black,
};

const backgroundColor: WritableField<ProjectContext, EngineColor> = {
  read: ({ text }) => text?.state?.backgroundColor,
  write: ({ text }, color) => text?.setBackgroundColor(color),
  fallback: black,
  initial: black,
};

/** The same colour in hexadecimal form. */
function hex({ read, write }: WritableField<ProjectContext, EngineColor>): WritableField<ProjectContext, string> {
  // Built on the colour field it is given, so both forms read and write the same engine property
  // and can't drift apart.
  return {
    // The conversion needs a colour, so black stands in here when there is no text state.
    read: (context) => colorToHex(read(context) ?? black),
    write: (context, text) => write(context, hexToColor(text)),
    fallback: blackHex,
    initial: blackHex,
  };
}

const isStickyNote: Field<ProjectContext, boolean> = {
  read: ({ text }) => text?.isStickyNote,
  fallback: false,
  initial: false,
};

/**
 * The flags from isBold to isBorder can only be read as fields. They are changed with the set
 * methods of the class.
 */
const fields = {
  font,
  size,
  alignment,
  textColor,
  textColorHex: hex(textColor),
  backgroundColor,
  backgroundColorHex: hex(backgroundColor),
  isBold: format('isBold', false),
  isItalics: format('isItalics', false),
  isUnderline: format('isUnderline', false),
  isSuperscript: format('isSuperscript', false),
  isSubscript: format('isSubscript', false),
  isStrikethrough: format('isStrikethrough', false),
  isBorder: format('isBorder', false),
  isStickyNote,
};

export type TextEditorState = StateOf<typeof fields>;
export const defaultTextEditorState: Readonly<TextEditorState> = initialStateOf(fields);

/**
 * A single notification covers the whole state, without telling which property changed.
 */
const TextEditorFields = moduleOf<ProjectContext, typeof fields>(fields, {
  [NotificationDomain.Text]: { [TextNotification.DidChangeState]: 'all' },
});

/** The format of the text that is edited or selected. */
export class TextEditorModule extends TextEditorFields {
  /**
   * The engine's own state object, not a copy, or undefined when no text is there.
   */
  get state(): TextState | undefined {
    return this.context?.text?.state;
  }

  /**
   * Does nothing without a project or a text, like the other setters below.
   */
  setBold(isOn: boolean): void {
    this.context?.text?.setBold(isOn);
  }

  setItalics(isOn: boolean): void {
    this.context?.text?.setItalics(isOn);
  }

  setUnderline(isOn: boolean): void {
    this.context?.text?.setUnderline(isOn);
  }

  setSuperscript(isOn: boolean): void {
    this.context?.text?.setSuperscript(isOn);
  }

  setSubscript(isOn: boolean): void {
    this.context?.text?.setSubscript(isOn);
  }

  setStrikethrough(isOn: boolean): void {
    this.context?.text?.setStrikethrough(isOn);
  }

  setBorder(isOn: boolean): void {
    this.context?.text?.setBorder(isOn);
  }
}
