/*
 * Draws the select: the field with its frames, label, tags and suffix icon, then the list, a live
 * region for announcements and the notes. The state of the list, the text and the focus comes from
 * `useInputSelect`. The handlers here pass events on to it and add what depends on the real input
 * element, such as selecting its text. A choice made in the list or on a tag goes through
 * `select.choose`. The ids built here tie the input to its label, tags, notes and list, so they
 * have to agree across the child components.
 */
import { type MouseEvent, type ReactNode, useCallback, useImperativeHandle, useMemo, useRef, useState } from 'react';
import { useFormatter } from '#i18n/design';
import { classes } from '../base/classes.ts';
import { isTouchDevice } from '../base/devices.ts';
import { onEnterKeyPress } from '../base/keys.ts';
import { VisuallyHidden } from '../base/visually-hidden.tsx';
import { FieldName } from '../input/field-name.tsx';
import { TavloLoading } from '../loading/loading.tsx';
import { type AnyOption, optionLabel, prefixIconOf } from '../menu/select-option.ts';
import { TavloStatusIcon } from '../message/status-icon.tsx';
import { FieldFrames } from './field-frames.tsx';
import { Container } from './field-look.ts';
import { FieldNotes } from './field-notes.tsx';
import { measureText } from './measure-text.ts';
import { OptionList, PrefixIcon } from './option-list.tsx';
import type { TavloInputSelectProps } from './props.ts';
import { useInputSelect } from './use-input-select.ts';

/**
 * A text field with a searchable list of options, for one or several choices. The parent holds the value and must pass
 * every choice back.
 */
export function TavloInputSelect<Option extends AnyOption>(props: TavloInputSelectProps<Option>) {
  // Names with an underscore are unused here, since the hook gets the whole `props`. They are
  // listed so that they don't end up in `containerProps` and from there on the container. A new
  // prop that isn't meant for the container must be added here too. `inputProps` is spread last on
  // the input, so a handler in it replaces the one defined here.
  const {
    ref,
    id,
    className,
    options: _options,
    value,
    customOptionValue: _valueKey,
    customOptionLabel: _labelKey,
    selectLabel,
    helperText,
    noOptionsText: _noOptionsText,
    multiSelect = false,
    groupBy: _groupBy,
    blankOption: _blankOption,
    allowCustomInput: _allowCustomInput,
    noEmptySelection: _noEmptySelection,
    onSearch,
    loading = false,
    loadingEndedToOpenMenu: _loadingEnded,
    resultLimitToOpenMenu,
    getOptionDisabled,
    disabled = false,
    required = false,
    errorMessage,
    successMessage,
    theme = 'light',
    showFieldPrefixIcon = false,
    suffixIcon,
    maxMenuHeight,
    disableCloseOnWindowResize,
    tabIndex = 0,
    onChange: _onChange,
    onOpen: _onOpen,
    onClose: _onClose,
    onFocus,
    onBlur,
    onInput: _onInput,
    inputProps,
    ...containerProps
  } = props;
  const { formatMessage } = useFormatter();
  const select = useInputSelect(props);
  const container = useRef<HTMLDivElement>(null);
  // True from a mouse press on an unfocused input until the click that follows. It is a ref
  // because nothing drawn depends on it.
  const pressGivesFocus = useRef(false);
  // This is state and not a ref, because the list needs another render once its anchor exists. In
  // the first render it is null.
  const [menuAnchor, setMenuAnchor] = useState<HTMLDivElement | null>(null);
  // Without a dependency list the handle is built again after each render. It would otherwise keep
  // the null `menuAnchor` of the first one.
  useImperativeHandle(ref, () => ({
    container: container.current,
    menuAnchor,
    input: select.input.current,
    setUseInputAsFilter: select.setUseInputAsFilter,
  }));
  // Reads the ref at the time of the call, so the list gets an unchanging callback that still runs
  // the latest function.
  const closeMenu = useCallback(() => select.closeIfOpen.current(), [select.closeIfOpen]);

  const isDark = theme === 'dark';
  // Loading blocks the field only if there is no `onSearch`. With a search the user must be able
  // to go on typing while results load.
  const inputDisabled = disabled || (loading && !onSearch);
  const hasChoice = select.chosen.length > 0;
  // The label may lie over the input only while the field is empty, unfocused and closed. Any one
  // of these four conditions moves it to the corner.
  const labelInCorner = select.menuOpen || hasChoice || select.inputHasFocus || select.inputText !== '';
  // The required mark is measured along with the label, joined by a space that doesn't break.
  const measuredLabel = required ? `${selectLabel}\u00a0*` : selectLabel;
  // The least width of an input that has no value and its label in the corner. Without a canvas
  // the measured width is 0, which gives 5.
  const labelWidth = useMemo(() => Math.round(measureText(measuredLabel ?? '', 16) + 5), [measuredLabel]);
  // An empty array is truthy, so a multiple choice has to be judged by its length.
  const hasValue = Array.isArray(value) ? value.length > 0 : Boolean(value);
  // In the notes this message takes the place of `errorMessage`.
  const limitError =
    select.showClearButton && select.isOverLimit
      ? formatMessage({ id: 'tavlo.input.displayResults.error' })
      : undefined;
  // `FieldNotes` puts the alert and help ids on its elements, and the input refers to them in
  // `aria-labelledby`.
  const ids = {
    label: `SelectInput-label-${id}`,
    alert: `menu-alertText-${id}`,
    help: `menu-helpText-${id}`,
    tag: (index: number) => `Select-${id}-MultiTags-${index}`,
  };
  // The input is named after its label, its tags in the order of `chosen`, and its notes. For the
  // id "zone" and choices with the indexes 2 and 0, the list starts with `SelectInput-label-zone
  // Select-zone-MultiTags-2 Select-zone-MultiTags-0`. The tags exist whenever these ids are used,
  // because a choice also sets `labelInCorner`.
  const named =
    multiSelect && hasChoice
      ? [ids.label, ...select.chosen.map(({ index }) => ids.tag(index)), ids.alert, ids.help]
      : [ids.label, ids.help];

  // The arrow lies inside the launch button. Without `stopPropagation` the same click would also
  // run `focusFromPointer` there.
  function pressedArrow(event: MouseEvent) {
    event.stopPropagation();
    if (inputDisabled) return;
    // Leaves the focus as it is. The second argument is true, as in the input's mouse handler.
    select.focusState(select.inputHasFocus, true);
    if (select.menuOpen) select.close();
    else select.open();
  }

  // The first match wins: loading, the caller's icon, the clear button, nothing, and last the
  // arrow.
  function suffix(): ReactNode {
    if (select.busy) return <TavloLoading size="small" className="SelectInput-suffixIcon" />;
    if (suffixIcon) {
      return (
        <span aria-hidden className="SelectInput-suffixIcon">
          {suffixIcon}
        </span>
      );
    }
    // If `showClearButton` is true without an error or an exceeded limit, neither this condition
    // nor the next one applies, and the arrow is shown.
    if (select.showClearButton && (select.isOverLimit || errorMessage)) {
      return (
        <TavloStatusIcon
          type="notification"
          iconName="icon-close"
          role="button"
          tabIndex={0}
          className="SelectInput-suffixIcon SelectInput-clear"
          aria-label={formatMessage({ id: 'tavlo.searchBar.iconLabel.clear', defaultMessage: 'Clear search' })}
          onClick={select.clearText}
          onIconKeyDown={(event) => onEnterKeyPress(event, select.clearText)}
        />
      );
    }
    // A limit of 0 still counts as a limit, because it is compared with undefined.
    if (!select.showClearButton && (resultLimitToOpenMenu !== undefined || onSearch)) return null;
    // The arrow is hidden from screen readers and works by pointer only. The input itself has the
    // combobox role and handles the keys.
    return (
      <i
        aria-hidden
        className={classes(
          'SelectInput-suffixIcon SelectLaunchButton-arrowIcon icon-expand-more',
          inputDisabled && 'SelectLaunchButton-arrowIcon-disabled',
          select.menuOpen && 'is-open',
        )}
        onClick={pressedArrow}
      />
    );
  }

  // `containerProps` comes first, so it can't replace the ref, id or class name set here. The live
  // region is rendered even when it is empty, because screen readers announce changes to a region
  // that already exists.
  return (
    <Container {...containerProps} ref={container} id={id} className={classes('InputSelect-root', className)}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: a click beside the text focuses the text field */}
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: as above */}
      <div
        ref={setMenuAnchor}
        id={`SelectLaunchButton-${id}`}
        className={classes(
          'SelectLaunchButton-root',
          inputDisabled && 'SelectLaunchButton-disabled',
          multiSelect && hasChoice && isDark && 'SelectLaunchButton-needsTopSpace',
          isDark && 'SelectLaunchButton-dark',
        )}
        onClick={inputDisabled ? undefined : select.focusFromPointer}
      >
        <FieldFrames
          {...{ id, isDark, labelInCorner, required, disabled: inputDisabled }}
          label={selectLabel}
          inputHasFocus={select.inputHasFocus}
          ringShown={select.keyboardFocus && select.activeOptionId === undefined}
          doubled={select.keyboardFocus && !select.menuOpen && !isDark}
          error={Boolean(errorMessage || limitError)}
          alert={errorMessage ? 'error' : successMessage ? 'success' : undefined}
        />
        {multiSelect &&
          labelInCorner &&
          select.chosen.map(({ index, option }) => (
            <span
              key={index}
              id={ids.tag(index)}
              role="none"
              className={classes('InputSelect-tag', inputDisabled && 'InputSelect-tag-disabled')}
            >
              <span dir="auto" className="InputSelect-tag-text">
                {optionLabel(option, select.keys)}
              </span>
              <i aria-hidden className="icon-close-alt" onClick={(event) => select.choose(option, event)} />
            </span>
          ))}
        {showFieldPrefixIcon && !Array.isArray(value) && !select.useInputAsFilter && (
          <span className="SelectLaunchButton-prefixIcon">
            <PrefixIcon icon={prefixIconOf(value as Option | null | undefined)} />
          </span>
        )}
        {/* biome-ignore lint/a11y/noStaticElementInteractions: it covers the empty field */}
        {/* biome-ignore lint/a11y/useKeyWithClickEvents: as above */}
        <span
          id={ids.label}
          className={classes(
            'TavloInputSelect-label',
            labelInCorner && 'TavloInputSelect-label-labelIsInCorner',
            select.menuOpen && 'TavloInputSelect-label-menuOpen',
            select.keyboardFocus && 'TavloInputSelect-label-focusVisible',
            inputDisabled && 'TavloInputSelect-label-disabled',
            required && 'TavloInputSelect-label-required',
            select.blankOptionSelected && 'TavloInputSelect-label-blankOptionSelected',
          )}
          onClick={select.requestOpen}
        >
          <FieldName
            textClassName={classes(required && 'TavloInputSelect-label-required-text')}
            requiredMark={required && 'TavloInputSelect-label-required-postfix'}
          >
            {selectLabel}
          </FieldName>
        </span>
        <input
          ref={select.input}
          type="text"
          role="combobox"
          autoComplete="off"
          autoCapitalize="none"
          spellCheck={false}
          aria-haspopup="listbox"
          aria-autocomplete="list"
          aria-expanded={select.menuOpen}
          aria-controls={select.menuOpen ? `menu-${id}` : undefined}
          aria-busy={select.busy}
          aria-activedescendant={select.activeOptionId}
          aria-required={required}
          aria-invalid={Boolean(errorMessage)}
          aria-labelledby={named.join(' ')}
          disabled={inputDisabled}
          tabIndex={disabled ? -1 : tabIndex}
          style={{ minWidth: hasValue ? 0 : labelInCorner ? labelWidth : 30 }}
          value={select.inputText}
          className={classes(
            'SelectLaunchButton-input',
            !labelInCorner && 'SelectLaunchButton-input-labelIsInBox',
            inputDisabled && 'SelectLaunchButton-input-disabled',
            labelInCorner && 'SelectLaunchButton-input-placeholderUp',
            select.useInputAsFilter && 'SelectLaunchButton-input-inputIsFilter',
            isDark && 'SelectLaunchButton-input-dark',
          )}
          onChange={select.typed}
          onInput={select.edited}
          onKeyDown={select.pressedKey}
          onMouseDown={(event) => {
            // Keeps the press from focusing the input by itself. The click still bubbles to the
            // launch button, which calls `focusFromPointer`.
            if (isTouchDevice()) event.preventDefault();
            // Must be read during the press. The browser moves the focus right after it, and by
            // the time of the click the input would look focused in every case.
            pressGivesFocus.current = event.currentTarget !== document.activeElement;
            select.focusState(true, true);
          }}
          onFocus={(event) => {
            // With the whole text selected, typing replaces the label of the current choice
            // instead of adding to it.
            event.currentTarget.select();
            // Focus can also come from the keyboard, so the ref tells whether the user clicked.
            select.focusState(true, select.userClicked.current);
            onFocus?.(event);
            select.requestOpen();
          }}
          onBlur={(event) => {
            select.focusState(false, false);
            onBlur?.(event);
          }}
          onClick={(event) => {
            // Placing the cursor with the pointer undoes the selection made on focus, so it is
            // made again here. Dragging over "ar" in "Paris" gives 1 and 3, and that part stays
            // selected.
            const { selectionStart, selectionEnd } = event.currentTarget;
            // Select the text, unless the user has already selected a part of it with the pointer.
            if (pressGivesFocus.current && selectionStart === selectionEnd) event.currentTarget.select();
            pressGivesFocus.current = false;
            // A click on an already focused input causes no focus event, so the list has to be
            // opened here too, for example after a choice has closed it.
            select.open();
          }}
          {...inputProps}
        />
        {suffix()}
      </div>
      <OptionList
        {...{ id, select, multiSelect, getOptionDisabled, maxMenuHeight, disableCloseOnWindowResize }}
        anchorEl={menuAnchor}
        onClose={closeMenu}
      />
      <VisuallyHidden id={`menu-liveRegion-${id}`} role="status" aria-live="polite" aria-atomic>
        {select.liveText}
      </VisuallyHidden>
      <FieldNotes
        {...{ isDark, successMessage, helperText }}
        alertId={ids.alert}
        helpId={ids.help}
        disabled={inputDisabled}
        errorMessage={limitError ?? errorMessage}
      />
    </Container>
  );
}
