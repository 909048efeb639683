import { useState } from 'react';
import { linkAddress } from '#common';
import { TavloInput } from '#design';
import { useFormatter } from '#i18n/whiteboard';

interface LinkFieldProps {
  link: string;
  onChange: (link: string) => void;
}

/** A link that opens when the object is tapped. */
export function LinkField({ link, onChange }: LinkFieldProps) {
  const { formatMessage } = useFormatter();
  const [text, setText] = useState(link);
  return (
    <TavloInput
      label={formatMessage({ id: 'action.setLink' })}
      value={text}
      inputProps={{ type: 'url', maxLength: 2048, autoComplete: 'off' }}
      onChange={({ target }) => setText(target.value)}
      onBlur={() => {
        const address = linkAddress(text) ?? '';
        setText(address);
        if (address !== link) onChange(address);
      }}
    />
  );
}
