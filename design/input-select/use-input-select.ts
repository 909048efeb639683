import {
  type ChangeEvent,
  type FormEvent,
  type KeyboardEvent,
  type SyntheticEvent,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { useFormatter } from '#i18n/design';
import { isComposing } from '../base/keys.ts';
import { useDebouncer } from '../base/use-debouncer.ts';
import { type AnyOption, isEmpty, optionKeys, optionLabel, optionValue, sameOption } from '../menu/select-option.ts';
import { fieldCommands } from './keys.ts';
import { inAnyCase, indexesOf, listRows, nextHighlight, overLimit, searched, tidyDividers } from './listing.ts';
import type { TavloInputSelectProps } from './props.ts';

/** State and event handlers of a searchable select. */
export function useInputSelect<Option extends AnyOption>(props: TavloInputSelectProps<Option>) {
  const {
    id,
    options = NONE as readonly Option[],
    value,
    multiSelect = false,
    blankOption,
    onSearch,
    resultLimitToOpenMenu: limit,
    errorMessage,
    loading = false,
    loadingEndedToOpenMenu = true,
    disabled = false,
  } = props;
  const { formatMessage } = useFormatter();
  const keys = optionKeys(props.customOptionValue, props.customOptionLabel);
  const searchesOnPause = Boolean(onSearch) || limit !== undefined;

  const [menuOpen, setMenuOpen] = useState(false);
  const [inputText, setInputText] = useState(() => optionLabel(singleOf(value), keys));
  const [useInputAsFilter, setUseInputAsFilter] = useState(false);
  const [visibleOptions, setVisibleOptions] = useState<readonly Option[]>(options);
  const [selectedIndexes, setSelectedIndexes] = useState(() => indexesOf(listOf(value), options, keys, blankOption));
  const [blankOptionSelected, setBlankOptionSelected] = useState(false);
  const [focus, setFocus] = useState({ inputHasFocus: false, userClicked: false });
  const [activeOptionId, setActiveOptionId] = useState<string>();
  const [liveText, setLiveText] = useState('');
  const [searchPending, setSearchPending] = useState(false);
  const [showClearButton, setShowClearButton] = useState(false);

  const input = useRef<HTMLInputElement>(null);
  // Refs, because the events of one click arrive before the next render.
  const userClicked = useRef(false);
  const pasted = useRef(false);
  const search = useDebouncer(800);
  const announcement = useDebouncer(1100);
  const refocus = useDebouncer(10);

  const hasSelection = selectedIndexes.length > 0;
  const noOptionsText =
    props.noOptionsText ?? formatMessage({ id: 'tavlo.select.noOptions', defaultMessage: 'No options' });
  const busy = loading || searchPending;
  const rows = busy
    ? []
    : listRows(id, visibleOptions, keys, {
        blankOption: hasSelection && visibleOptions.length > 0 ? blankOption : undefined,
        groupBy: props.groupBy,
      });

  // The selection and the text follow the `value` prop.
  const followChoice = useEffectEvent(() => {
    setSelectedIndexes(pasted.current ? [] : indexesOf(listOf(value), options, keys, blankOption));
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: the selection depends on these
  useLayoutEffect(() => followChoice(), [value, options]);
  const followText = useEffectEvent(() => {
    if (!Array.isArray(value) && !useInputAsFilter) setInputText(optionLabel(singleOf(value), keys));
    if (blankOption !== undefined && sameOption(value, blankOption)) setBlankOptionSelected(true);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: the text depends on this
  useLayoutEffect(() => followText(), [value]);

  // The text in the field filters the list.
  const followFilter = useEffectEvent(() => {
    if (inputText && useInputAsFilter) {
      if (!searchesOnPause) applyList(searched(options, inputText.trim(), keys), inputText);
      return;
    }
    if (onSearch && useInputAsFilter) {
      setVisibleOptions([]);
      setMenuOpen(false);
    } else if (limit !== undefined) setMenuOpen(false);
    else setVisibleOptions(tidyDividers(options));
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: the list depends on these
  useLayoutEffect(() => followFilter(), [inputText, useInputAsFilter]);

  const takeOptions = useEffectEvent(() => {
    const first = options[0];
    if (typeof first === 'object' && props.customOptionValue && !(props.customOptionValue in first)) {
      console.error(
        `InputSelect id "${id}" error: 'customOptionValue' "${props.customOptionValue}" is not present on options`,
      );
    }
    const filters = !onSearch && inputText && useInputAsFilter;
    if (filters) applyList(searched(options, inputText.trim(), keys), inputText);
    else applyList(options);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs for new options
  useEffect(() => takeOptions(), [options]);

  const endLoading = useEffectEvent(() => {
    if (loadingEndedToOpenMenu) input.current?.focus();
    if (!onSearch) return;
    if (inputText) setShowClearButton(true);
    const worthOpening =
      limit !== undefined && !errorMessage
        ? Boolean(inputText && useInputAsFilter) && !overLimit(options, limit)
        : !errorMessage && (options.length > 0 || Boolean(inputText));
    if (worthOpening) announce(options);
    setMenuOpen(worthOpening);
  });
  const wasLoading = useRef(loading);
  useEffect(() => {
    if (wasLoading.current && !loading) endLoading();
    wasLoading.current = loading;
  }, [loading]);

  /** Shows these options. `text` is what was searched for. */
  function applyList(list: readonly Option[], text = '') {
    const tidy = tidyDividers(list);
    setVisibleOptions(tidy);
    if (onSearch) return;
    if (text) {
      setShowClearButton(true);
      setSearchPending(false);
    }
    if (limit === undefined) return announce(tidy);
    const opens = Boolean(text) && !overLimit(tidy, limit);
    setMenuOpen(opens);
    if (opens) announce(tidy);
  }

  const announced = useLatest((count: number) => {
    if (count > 0) {
      setLiveText(
        formatMessage({ id: 'tavlo.select.optionsFound', defaultMessage: '{count} options found' }, { count }),
      );
    } else setLiveText(inputText && !errorMessage ? noOptionsText : '');
  });

  function announce(list: readonly Option[]) {
    setLiveText('');
    announcement.processEvent(() => announced.current(list.length));
  }

  const searchNow = useLatest((text: string) => {
    if (!text) setVisibleOptions([]);
    else if (onSearch?.(text) !== true) applyList(searched(options, text, keys), text);
    setSearchPending(false);
  });

  function focusState(inputHasFocus: boolean, clicked: boolean) {
    userClicked.current = clicked;
    setFocus({ inputHasFocus, userClicked: clicked });
    if (clicked) setActiveOptionId(undefined);
  }

  function requestOpen() {
    if (!disabled && (!searchesOnPause || hasSelection)) setMenuOpen(true);
  }

  function open() {
    if (menuOpen || disabled) return;
    requestOpen();
    input.current?.focus();
    props.onOpen?.();
  }

  function close(hasChoice = hasSelection) {
    announcement.cancel();
    setLiveText('');
    setActiveOptionId(undefined);
    setMenuOpen(false);
    const keepsText = (!multiSelect && hasChoice) || props.allowCustomInput || blankOption !== undefined;
    if (!keepsText) {
      setInputText('');
      setUseInputAsFilter(false);
    }
    if (!multiSelect && hasChoice) {
      setInputText(optionLabel(singleOf(value), keys));
      setUseInputAsFilter(false);
    }
    props.onClose?.();
  }

  function choose(option: Option, event: SyntheticEvent) {
    pasted.current = false;
    if (props.getOptionDisabled?.(option)) return;
    const chosenValue = optionValue(option, keys);
    const index = options.includes(option)
      ? options.indexOf(option)
      : options.findIndex((candidate) => optionValue(candidate, keys) === chosenValue);
    if (multiSelect) return toggle(index, event);

    const blank = blankOption !== undefined && sameOption(option, blankOption);
    if (blank && hasSelection) {
      setSelectedIndexes([]);
      setBlankOptionSelected(true);
      props.onChange?.(option);
    } else if (index !== selectedIndexes[0]) {
      setSelectedIndexes([index]);
      setBlankOptionSelected(false);
      props.onChange?.(option);
    }
    setUseInputAsFilter(false);
    setInputText(blank ? '' : optionLabel(option, keys));
    close(!blank);
  }

  function toggle(index: number, event: SyntheticEvent) {
    const next = selectedIndexes.includes(index)
      ? selectedIndexes.filter((selected) => selected !== index)
      : [...selectedIndexes, index];
    setSelectedIndexes(next);
    setBlankOptionSelected(false);
    props.onChange?.(next.flatMap((selected) => options[selected] ?? []));
    if (menuOpen) input.current?.focus();
    if (event.type === 'click') focusState(true, true);
  }

  function clearText() {
    search.cancel();
    setInputText('');
    setUseInputAsFilter(false);
    setVisibleOptions(tidyDividers(options));
    setShowClearButton(false);
    focusFromPointer();
  }

  function focusFromPointer() {
    focusState(true, true);
    refocus.processEvent(() => input.current?.focus());
  }

  function typed(event: ChangeEvent<HTMLInputElement>) {
    pasted.current = (event.nativeEvent as InputEvent).inputType === 'insertFromPaste';
    const text = event.target.value === ' ' ? '' : event.target.value;
    setLiveText('');
    setInputText(text);
    setUseInputAsFilter(true);
    if (multiSelect || props.noEmptySelection) return;
    const wanted = inAnyCase(text);
    if (text && options.some((option) => inAnyCase(optionLabel(option, keys)).includes(wanted))) return;
    setSelectedIndexes([]);
    setBlankOptionSelected(false);
    props.onChange?.(emptyOption(options[0] ?? singleOf(value), props) as Option);
  }

  function edited(event: FormEvent<HTMLInputElement>) {
    setShowClearButton(false);
    if (searchesOnPause) {
      const text = inAnyCase(event.currentTarget.value.trim());
      setSearchPending(text !== '');
      search.processEvent(() => searchNow.current(text));
    }
    props.onInput?.(event);
  }

  function pressedKey(event: KeyboardEvent<HTMLInputElement>) {
    const choices = rows.filter((row) => row.kind === 'option');
    const ids = choices.length > 0 ? choices.map((row) => row.id) : [`${id}-noOptions`];
    const highlighted = choices.find((row) => row.id === activeOptionId);
    if (isComposing(event)) return open();
    for (const command of fieldCommands(event.key, { menuOpen, multiSelect })) {
      if (command === 'open') {
        open();
        continue;
      }
      if (command === 'close') close();
      else event.stopPropagation();
      if (command === 'highlight-next') setActiveOptionId(nextHighlight(ids, activeOptionId, 1));
      if (command === 'highlight-previous') setActiveOptionId(nextHighlight(ids, activeOptionId, -1));
      if ((command === 'choose' || command === 'toggle') && highlighted) choose(highlighted.option, event);
      // Otherwise an arrow would move the caret, Enter would submit a form, and the Space that selects an option would
      // be typed.
      if (command !== 'toggle' || highlighted) event.preventDefault();
    }
  }

  /** For the popper around the list, which also asks to close after a key that has already closed it. */
  const closeIfOpen = useLatest(() => {
    if (menuOpen) close();
  });

  const isOverLimit = overLimit(visibleOptions, limit);
  return {
    keys,
    input,
    rows,
    visibleOptions,
    noOptionsText,
    chosen: selectedIndexes.flatMap((index) => {
      const option = options[index];
      return option === undefined ? [] : { index, option };
    }),
    isChosen: (option: Option) => {
      const own = optionValue(option, keys);
      return !isEmpty(own) && selectedIndexes.some((index) => optionValue(options[index], keys) === own);
    },
    menuOpen,
    listShown: menuOpen && !busy,
    inputText,
    useInputAsFilter,
    setUseInputAsFilter,
    blankOptionSelected,
    activeOptionId,
    liveText,
    busy,
    showClearButton,
    isOverLimit,
    inputHasFocus: focus.inputHasFocus,
    keyboardFocus: focus.inputHasFocus && !focus.userClicked,
    userClicked,
    focusState,
    focusFromPointer,
    requestOpen,
    open,
    close,
    closeIfOpen,
    choose,
    clearText,
    typed,
    edited,
    pressedKey,
  };
}

const NONE: readonly never[] = [];

function listOf<Option>(value: Option | readonly Option[] | null | undefined): readonly (Option | null | undefined)[] {
  return Array.isArray(value) ? value : [value as Option | null | undefined];
}

function singleOf<Option>(value: Option | readonly Option[] | null | undefined): Option | null | undefined {
  return Array.isArray(value) ? undefined : (value as Option | null | undefined);
}

/** What `onChange` gets when typing has cleared the selection. */
function emptyOption(
  sample: AnyOption | null | undefined,
  { customOptionValue, customOptionLabel }: { customOptionValue?: string; customOptionLabel?: string },
): AnyOption {
  if (typeof sample === 'string') return '';
  return customOptionValue && customOptionLabel
    ? { [customOptionLabel]: '', [customOptionValue]: '' }
    : { label: '', value: '' };
}

/** A ref to the latest version of a function, for timers that were started by an earlier render. */
function useLatest<Work>(work: Work): { current: Work } {
  const latest = useRef(work);
  useLayoutEffect(() => {
    latest.current = work;
  });
  return latest;
}
