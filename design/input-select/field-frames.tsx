import { classes } from '../base/classes.ts';
import { FieldName } from '../input/field-name.tsx';
import { measureText } from './measure-text.ts';

interface Props {
  id: string;
  isDark: boolean;
  labelInCorner: boolean;
  disabled: boolean;
  label: string | undefined;
  required: boolean;
  inputHasFocus: boolean;
  ringShown: boolean;
  /** Whether to draw the error or success border inside the focus ring. */
  doubled: boolean;
  error: boolean;
  alert: 'error' | 'success' | undefined;
}

/**
 * The field's border with its label. If the focus ring replaces an error or success border, draws that border inside
 * the ring.
 */
export function FieldFrames({
  id,
  isDark,
  labelInCorner,
  disabled,
  label,
  required,
  inputHasFocus,
  ringShown,
  doubled,
  error,
  alert,
}: Props) {
  return (
    <>
      {isDark && labelInCorner && (
        <span
          aria-hidden
          className={classes(
            'TavloInputSelect-darkLabel',
            disabled && 'TavloInputSelect-darkLabel-disabled',
            required && 'TavloInputSelect-darkLabel-required',
          )}
        >
          <FieldName requiredMark={required && 'TavloInputSelect-darkLabel-required-postfix'}>{label}</FieldName>
        </span>
      )}
      <fieldset
        id={`SelectInput-${id}`}
        aria-hidden
        className={classes(
          'SelectLaunchButton-fieldset',
          disabled && 'SelectLaunchButton-fieldset-disabled',
          isDark && 'SelectLaunchButton-fieldset-dark',
          (!labelInCorner || isDark) && 'SelectLaunchButton-fieldset-emptyLegend',
          inputHasFocus && 'SelectLaunchButton-fieldset-inputFocus',
          ringShown && 'SelectLaunchButton-fieldset-focusVisible',
          error && 'SelectLaunchButton-fieldset-error',
          !error && alert === 'success' && 'SelectLaunchButton-fieldset-success',
        )}
      >
        {labelInCorner && !isDark && label && (
          <legend>
            <FieldName requiredMark={required && 'TavloInputSelect-legend-requiredPostfix'}>{label}</FieldName>
          </legend>
        )}
      </fieldset>
      {doubled && alert && (
        <fieldset
          aria-hidden
          className={classes(
            'SelectLaunchButton-alertFieldset',
            disabled && 'SelectLaunchButton-alertFieldset-disabled',
            `SelectLaunchButton-alertFieldset-${alert}`,
          )}
        >
          {labelInCorner && label && (
            <legend className="spacer-legend" style={{ width: measureText(label, 12) + 10 }} />
          )}
        </fieldset>
      )}
    </>
  );
}
