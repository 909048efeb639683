/*
 * Renders a text field on top of MUI's `TextField`, with a label, messages, a character counter
 * and password extras. Typed text goes into a local copy first and then to the caller; the
 * counter, the label position and the password checklist read that copy, not `value`. Handlers on
 * the wrapper element feed `useFieldFocus`, whose result sets the classes, moves the label and
 * decides on an extra frame. That frame appears for focus without a pointer, on a light, non-mini
 * field with a success or error colour. The spinner, password toggle, icons and the caller's own
 * adornment compete for one place at the end of the field.
 */
import type FormHelperText from '@mui/material/FormHelperText';
import InputAdornment from '@mui/material/InputAdornment';
import TextField, { type TextFieldProps } from '@mui/material/TextField';
import {
  type ChangeEvent,
  type ComponentProps,
  type FocusEvent,
  isValidElement,
  type KeyboardEvent,
  type ReactElement,
  type ReactNode,
  useState,
} from 'react';
import { type TavloMessage, useFormatter } from '#i18n/design';
import { classes } from '../base/classes.ts';
import { useId } from '../base/element-id.ts';
import { isComposing } from '../base/keys.ts';
import { LocalTheme } from '../base/local-theme.tsx';
import { useOwnCopy } from '../base/own-copy.ts';
import { isBlank } from '../base/plain-text.ts';
import { VisuallyHidden } from '../base/visually-hidden.tsx';
import { TavloLoading } from '../loading/loading.tsx';
import { TavloDarkStatus } from '../message/dark-status.tsx';
import { TavloStatusIcon } from '../message/status-icon.tsx';
import { FieldName } from './field-name.tsx';
import { KeyboardFocusFrame } from './input-frame.tsx';
import { inputTheme } from './input-theme.ts';
import { TavloPasswordSecurity, type TavloPasswordSecurityProps } from './password-security.tsx';
import { useFieldFocus } from './use-field-focus.ts';

/**
 * `variant` is left out because `theme` decides it, and the slots because the component fills them
 * itself. Props not named here reach `TextField` through `others`, which is spread last, so a
 * caller's `rows` or `type` replaces the value computed here.
 */
export interface TavloInputProps
  extends Omit<TextFieldProps, 'value' | 'onChange' | 'onBlur' | 'variant' | 'slotProps' | 'slots'> {
  /** Prefix of the element ids. Also the input's own id, unless `inputProps` has one. */
  id?: string;
  value?: string | number | null;
  onChange?: (event: ChangeEvent<HTMLInputElement | HTMLTextAreaElement>) => void;
  /** Called when the field loses the focus and, in a single-line field, on Enter. */
  onBlur?: (event: FocusEvent<HTMLElement> | KeyboardEvent<HTMLElement>) => void;
  /**
   * Shown before `helperText`, in a live region so that changes are announced. A plain string also
   * gets a status icon if `color` is success or error.
   */
  extraMessage?: ReactNode;
  /** Shows the number of characters in a multi-line field. */
  showCount?: boolean;
  theme?: 'light' | 'dark';
  /** A compact field. Its label is only for screen readers. */
  mini?: boolean;
  loading?: boolean;
  /**
   * Gives way to the spinner and the password toggle, but goes before the status icon and
   * `InputProps.endAdornment`.
   */
  icon?: ReactElement;
  isPassword?: boolean;
  /**
   * Seeds the field's own shown or hidden state, which the toggle flips even if the caller leaves
   * this out.
   */
  showPassword?: boolean;
  /**
   * Called after the field has already flipped its own state, so it reports the change rather than
   * carrying it out.
   */
  togglePasswordVisible?: () => void;
  /**
   * Has an effect only together with `isPassword`.
   */
  showSecurityLevel?: boolean;
  passwordSecurityLevel?: TavloPasswordSecurityProps['level'];
  getPasswordValidationResult?: TavloPasswordSecurityProps['callback'];
  /** Shows automatic focus like focus by keyboard. */
  autoFocusByKeyboard?: boolean;
  /**
   * Goes to the input slot, except that `endAdornment` first has to pass the ranking in
   * `adornment()`.
   */
  InputProps?: { endAdornment?: ReactNode; [setting: string]: unknown };
  /**
   * Spread after the field's own attributes, so an entry here wins. For example, `maxLength: 20`
   * limits the input to 20 and makes the counter show "5/20" for "hello".
   */
  inputProps?: ComponentProps<'input'>;
  /**
   * Spread last over the label's settings, so it can even override `shrink`.
   */
  InputLabelProps?: { [setting: string]: unknown };
}

/**
 * Default limit for single-line fields too, although the counter appears only in multi-line ones.
 */
const MAX_LENGTH = 500;

/** A text field. It keeps its own copy of the text, which each change of `value` replaces. */
export function TavloInput({
  id,
  value,
  onChange,
  onBlur,
  label,
  placeholder = '',
  required = false,
  color,
  extraMessage,
  helperText,
  multiline = false,
  showCount = true,
  theme = 'light',
  mini = false,
  loading = false,
  icon,
  isPassword = false,
  showPassword,
  togglePasswordVisible,
  showSecurityLevel = false,
  passwordSecurityLevel,
  getPasswordValidationResult,
  autoFocusByKeyboard = false,
  fullWidth = false,
  className,
  InputProps = {},
  inputProps = {},
  InputLabelProps,
  ...others
}: TavloInputProps) {
  const baseId = useId(id);
  // The input's `aria-labelledby` joins the label, status icon and message, so all three become
  // part of its name. Ids without an element on the page are skipped by browsers.
  // `aria-describedby` is cleared in the input slot because the message would otherwise be read a
  // second time as a description.
  const ids = {
    label: `TavloInputText-${baseId}`,
    miniIcon: `TavloInput-miniIcon-${baseId}`,
    message: `TavloInput-helperText-${baseId}`,
    frame: `TavloInput-${baseId}`,
  };
  // Converted to a string before it is copied, because the code below relies on `text.length` and
  // on comparing with an empty string.
  const [text, setText] = useOwnCopy(textOf(value), '');
  const [passwordShown, setPasswordShown] = useOwnCopy(showPassword, false);
  const [autofilled, setAutofilled] = useState(false);
  // Automatic focus starts out looking like a click, so no keyboard frame flashes up on load,
  // unless `autoFocusByKeyboard` asks for it.
  const focus = useFieldFocus(Boolean(others.autoFocus || inputProps.autoFocus) && !autoFocusByKeyboard);

  // A search field has no label element; a label that is a string becomes its placeholder instead.
  const isSearch = others.name === 'search';
  const hasStatus = color === 'success' || color === 'error';
  const fieldLabel = isSearch ? undefined : <FieldLabel {...{ label, required, mini }} />;
  // Required and mini fields get a label element even if the label is blank, so the required mark
  // has a place to appear.
  const hasLabel = !isSearch && (required || mini || !isBlank(label));
  const counts = multiline && showCount;
  const endAdornment = adornment();

  // The first match wins, so the order is the ranking. A mini password field with the colour
  // "error" shows the toggle and not the status icon, and while loading it shows just the spinner.
  function adornment(): ReactNode {
    if (loading) return <TavloLoading size="small" />;
    if (isPassword) {
      return (
        <PasswordToggle
          shown={passwordShown}
          disabled={others.disabled}
          onToggle={() => {
            // The field flips its own copy first, so the toggle also works without
            // `togglePasswordVisible`.
            setPasswordShown(!passwordShown);
            togglePasswordVisible?.();
          }}
        />
      );
    }
    if (isValidElement(icon)) return icon;
    if (mini && hasStatus) {
      return (
        <span aria-live="polite" aria-atomic>
          <TavloStatusIcon id={ids.miniIcon} type={color} variant="filled" />
        </span>
      );
    }
    return InputProps.endAdornment;
  }

  // This is `false` when there is nothing to say, and `TextField` then renders no helper element.
  // A multi-line field with a counter has a message even without texts: "hello" gives "5/500" by
  // default.
  const message = Boolean(helperText || extraMessage || counts) && (
    <>
      <div className="TavloInput-helperText-content">
        {extraMessage && (
          <div aria-live="polite" aria-atomic>
            <ExtraMessage color={color} theme={theme}>
              {extraMessage}
            </ExtraMessage>
          </div>
        )}
        {helperText}
        {isPassword && showSecurityLevel && (
          <TavloPasswordSecurity password={text} level={passwordSecurityLevel} callback={getPasswordValidationResult} />
        )}
      </div>
      {counts && (
        <div className="TavloInput-helperText-multilineCharacterCount">
          {text.length}/{inputProps.maxLength ?? MAX_LENGTH}
        </div>
      )}
    </>
  );

  // The focus handlers sit on the wrapper so that they also see presses on the label and beside
  // the text, which focus the input as well.
  return (
    <LocalTheme theme={inputTheme}>
      <div
        className={classes(
          'TavloInput-root',
          fullWidth && 'TavloInput-fullWidth',
          required && 'TavloInput-required',
          className,
        )}
        style={{ position: 'relative', ...(fullWidth ? { width: '100%' } : { display: 'inline-block' }) }}
        {...focus.handlers}
        onAnimationStart={(event) => {
          // The framework starts these animations when the browser fills the field automatically, or clears it again.
          if (event.animationName.startsWith('mui-auto-fill')) {
            // The animation starts on filling and on clearing, so the selector has to tell which
            // it was. The flag keeps the label small over a filled value even while `text` is
            // still empty.
            setAutofilled((event.target as HTMLElement).matches(':autofill'));
          }
        }}
      >
        <TextField
          variant={theme === 'light' ? 'outlined' : 'filled'}
          multiline={multiline}
          rows={multiline ? 4 : 1}
          type={isPassword && !passwordShown ? 'password' : undefined}
          value={text}
          color={color}
          fullWidth={fullWidth}
          label={hasLabel ? fieldLabel : undefined}
          placeholder={isSearch && typeof label === 'string' ? label : placeholder}
          helperText={message}
          onChange={(event) => {
            // Updated before the caller is told, so the field accepts typing without an
            // `onChange`.
            setText(event.target.value);
            onChange?.(event);
          }}
          onBlur={onBlur}
          className={classes(
            `TavloInput-${theme === 'light' ? 'light' : 'dark'}`,
            mini && 'TavloInput-mini',
            (isPassword || Boolean(InputProps.endAdornment)) && 'TavloInput-endAdornment',
            focus.byPointer && 'TavloInput-clickFocus',
            focus.focused && 'TavloInput-hasFocus',
            hasLabel && 'TavloInput-hasLabel',
            text !== '' && 'TavloInput-hasInput',
            color && `TavloInput-${color}`,
          )}
          slotProps={{
            inputLabel: {
              id: ids.label,
              htmlFor: inputProps.id ?? baseId,
              shrink: focus.focused || autofilled || text !== '',
              className: classes(theme !== 'light' && 'TavloInput-label-dark'),
              ...InputLabelProps,
            },
            input: {
              'aria-describedby': undefined,
              ...InputProps,
              endAdornment: endAdornment ? <InputAdornment position="end">{endAdornment}</InputAdornment> : undefined,
            },
            htmlInput: {
              id: baseId,
              maxLength: MAX_LENGTH,
              'aria-required': required,
              required,
              'aria-busy': loading,
              'aria-invalid': color === 'error',
              'aria-labelledby': `${ids.label} ${ids.miniIcon} ${ids.message}`,
              onKeyDown: (event: KeyboardEvent<HTMLElement>) => {
                // Enter leaves the focus in the field, so a later real blur calls `onBlur` again,
                // possibly with unchanged text. In a multi-line field, Enter has to stay free for
                // line breaks.
                if (event.key === 'Enter' && !multiline && !isComposing(event)) onBlur?.(event);
              },
              ...inputProps,
            },
            formHelperText: {
              component: 'div',
              id: ids.message,
              className: classes('TavloInput-helperText-root', theme !== 'light' && 'TavloInput-helperText-dark'),
            } as ComponentProps<typeof FormHelperText>,
          }}
          {...others}
        />
        {theme === 'light' && !mini && hasStatus && focus.focused && !focus.byPointer && (
          <KeyboardFocusFrame id={ids.frame} multiline={multiline}>
            {hasLabel && fieldLabel}
          </KeyboardFocusFrame>
        )}
      </div>
    </LocalTheme>
  );
}

/** Zero is a valid text, but a missing value and `NaN` are empty. */
export function textOf(value: string | number | null | undefined): string {
  // The extra test for zero is needed because 0 is falsy: 0 gives "0", while `null` and `NaN` give
  // an empty string.
  return value || value === 0 ? String(value) : '';
}

/**
 * In a mini field the label stays in the page, visually hidden, because `aria-labelledby` refers
 * to it.
 */
function FieldLabel({ label, required, mini }: { label: ReactNode; required: boolean; mini: boolean }) {
  const text = <FieldName requiredMark={required && 'TavloInput-label-requiredPostfix'}>{label}</FieldName>;
  return mini ? <VisuallyHidden>{text}</VisuallyHidden> : text;
}

/**
 * Elements are returned as they are, and so are strings with another colour: "Check this" with the
 * colour "warning" gets no icon.
 */
function ExtraMessage({ color, theme, children }: { color?: string; theme: string; children: ReactNode }) {
  if (typeof children !== 'string' || (color !== 'success' && color !== 'error')) return children;
  if (theme !== 'light') return <TavloDarkStatus type={color}>{children}</TavloDarkStatus>;
  return color === 'success' ? (
    <TavloStatusIcon type="success" size="small" iconName="icon-check">
      {children}
    </TavloStatusIcon>
  ) : (
    <TavloStatusIcon type="error" size="small" variant="filled">
      {children}
    </TavloStatusIcon>
  );
}

/**
 * Keeps no state of its own; `shown` picks the icon and a name that says what the next press will
 * do.
 */
function PasswordToggle({ shown, disabled, onToggle }: { shown: boolean; disabled?: boolean; onToggle: () => void }) {
  const { formatMessage } = useFormatter();
  const name: TavloMessage = shown
    ? { id: 'tavlo.input.iconLabel.hidePassword', defaultMessage: 'Hide password' }
    : { id: 'tavlo.input.iconLabel.showPassword', defaultMessage: 'Show password' };
  // A span has no native disabled state, so both handlers go through `act`, which is undefined
  // while disabled.
  const act = disabled ? undefined : onToggle;
  return (
    // biome-ignore lint/a11y/useSemanticElements: a glyph of the icon font that acts on Enter only
    <span
      role="button"
      tabIndex={disabled ? -1 : 0}
      aria-disabled={disabled || undefined}
      aria-label={formatMessage(name)}
      className={classes('TavloInput-passwordToggle', shown ? 'icon-visibility-off' : 'icon-visibility')}
      onClick={act}
      onKeyDown={(event) => {
        if (event.key !== 'Enter') return;
        // Keeps Enter from also triggering key handlers of surrounding elements, even when the
        // toggle is disabled.
        event.stopPropagation();
        act?.();
      }}
    />
  );
}
