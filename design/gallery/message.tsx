/*
 * Shows the message in every listed type, then with extra text in two sizes, as a large centred
 * header and inline with a close button. Only the last one is live: closing it puts a button in
 * its place that brings it back.
 */
import { useState } from 'react';
import { type StatusType, TavloButton, TavloMessage } from '../index.ts';
import { Row } from './frame/row.tsx';

export const title = 'Message';

/**
 * Typed as a plain array, so a new `StatusType` does not appear here by itself and has to be added
 * by hand.
 */
const TYPES: StatusType[] = ['alert', 'error', 'info', 'success', 'destructiveSuccess', 'notification', 'important'];

export default function MessageStates() {
  // Starts true, so the message is visible at first. The message and the button take turns on this
  // value, and one of them is always there.
  const [open, setOpen] = useState(true);
  return (
    <>
      <Row caption="types">
        {TYPES.map((type) => (
          <TavloMessage key={type} type={type}>
            Your list has 24 names
          </TavloMessage>
        ))}
      </Row>
      {(['medium', 'large'] as const).map((size) => (
        <Row key={size} caption={`${size}, extra text`}>
          <TavloMessage type="success" size={size} extraText="You find it again on every panel.">
            List saved
          </TavloMessage>
          <TavloMessage type="error" size={size} extraText="Check the network and try again.">
            The list was not saved
          </TavloMessage>
        </Row>
      ))}
      <Row caption="large, centred header">
        <TavloMessage type="success" size="large" align="center" isHeader style={{ flex: 1 }}>
          List saved
        </TavloMessage>
      </Row>
      <Row caption="inline, with close">
        {open ? (
          <TavloMessage type="success" inline onClose={() => setOpen(false)} style={{ width: 320 }}>
            List saved
          </TavloMessage>
        ) : (
          <TavloButton drawingStyle="text" onClick={() => setOpen(true)}>
            Show again
          </TavloButton>
        )}
      </Row>
    </>
  );
}
