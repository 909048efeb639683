import type { ComponentProps, FocusEvent, FormEvent, HTMLAttributes, MouseEvent, ReactNode, Ref } from 'react';
import type { AnyOption } from '../menu/select-option.ts';

/** What the owner may reach of a searchable select. */
export interface TavloInputSelectHandle {
  container: HTMLDivElement | null;
  menuAnchor: HTMLDivElement | null;
  input: HTMLInputElement | null;
  /** Whether the text in the field narrows the list. */
  setUseInputAsFilter(filters: boolean): void;
}

type Own = 'id' | 'className' | 'onChange' | 'onFocus' | 'onBlur' | 'onInput' | 'tabIndex' | 'children';

export interface TavloInputSelectProps<Option extends AnyOption> extends Omit<HTMLAttributes<HTMLDivElement>, Own> {
  ref?: Ref<TavloInputSelectHandle>;
  id: string;
  className?: string;
  /** Plain texts or records. A new list counts as a change even with the same content, so keep it over renders. */
  options?: readonly Option[];
  /** The chosen option, or the list of chosen ones. The field shows this and nothing else. */
  value?: Option | readonly Option[] | null;
  customOptionValue?: string;
  customOptionLabel?: string;
  selectLabel?: string;
  helperText?: ReactNode;
  noOptionsText?: string;
  multiSelect?: boolean;
  groupBy?: (option: Option) => string;
  /** Listed first while something is chosen, to clear the choice. */
  blankOption?: Option;
  /** Typed text stays in the field when the list closes. */
  allowCustomInput?: boolean;
  /** Text that matches nothing doesn't clear a single choice. */
  noEmptySelection?: boolean;
  /** Receives the typed text. With the answer true the owner searches and hands over new options. */
  onSearch?: (text: string) => boolean | undefined;
  loading?: boolean;
  loadingEndedToOpenMenu?: boolean;
  /** Typing opens the list only when there are no more matches than this. */
  resultLimitToOpenMenu?: number;
  getOptionDisabled?: (option: Option) => boolean;
  disabled?: boolean;
  required?: boolean;
  errorMessage?: ReactNode;
  successMessage?: ReactNode;
  theme?: 'light' | 'dark';
  showFieldPrefixIcon?: boolean;
  /** In place of the arrow. */
  suffixIcon?: ReactNode;
  maxMenuHeight?: number | string;
  disableCloseOnWindowResize?: boolean;
  tabIndex?: number;
  /**
   * A single select tells the chosen option, the blank option, or an option with empty value and label when typing
   * cleared the choice; a multiple one the list of chosen options.
   */
  onChange?: (chosen: Option | Option[]) => void;
  onOpen?: () => void;
  onClose?: () => void;
  onFocus?: (event: FocusEvent<HTMLInputElement>) => void;
  onBlur?: (event: FocusEvent<HTMLInputElement>) => void;
  onInput?: (event: FormEvent<HTMLInputElement>) => void;
  inputProps?: ComponentProps<'input'>;
}

export type PointerPress = MouseEvent<HTMLElement>;
