import { useState } from 'react';
import { TavloInput } from '#design';
import { useFormatter } from '#i18n/whiteboard';

interface LinkFieldProps {
  link: string;
  onChange: (link: string) => void;
}

/** The address that a tap on the selected thing opens. */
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
        const address = withScheme(text.trim());
        if (address !== link) onChange(address);
      }}
    />
  );
}

/** People leave it out. */
function withScheme(address: string): string {
  if (address === '' || /^[a-z][\w+.-]*:/i.test(address)) return address;
  return address.includes('@') ? `mailto:${address}` : `https://${address}`;
}
