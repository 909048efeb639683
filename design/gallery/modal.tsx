/*
 * Shows a button for each modal state, since open modals would cover each other and the page. The
 * types come from the library's own table, once as they are and once loading; a last row holds
 * special cases. `Opener` keeps the open state, fills in a title and makes the primary button
 * close the modal, so the list above it only names what differs.
 */
import { type ReactNode, useState } from 'react';
import {
  MODAL_TYPES,
  type ModalType,
  modalContentText,
  TavloButton,
  TavloModal,
  type TavloModalProps,
} from '../index.ts';
import { Row } from './frame/row.tsx';

export const title = 'Modal';

/**
 * The `Record` type makes the compiler ask for a title when a modal type is added. Feedback has an
 * empty one and shows its `messages` instead of a text.
 */
const TITLES: Record<ModalType, string> = {
  transactional: 'Save the list?',
  destructive: 'Delete the list?',
  warning: 'Your list is not saved',
  announcement: 'Lists follow you now',
  error: 'The list can’t be opened',
  informational: 'About lists',
  feedback: '',
};
/**
 * `Object.keys` returns plain strings, hence the cast. Rows follow the order of the keys in the
 * table.
 */
const TYPES = Object.keys(MODAL_TYPES) as ModalType[];
const shortText = modalContentText({ children: 'The list “Class 4b” has 24 names.' });
/**
 * Forty numbered lines, from 1 to 40, to give the modal more text than a usual window can hold.
 */
const longText = Array.from({ length: 40 }, (_, line) => (
  // biome-ignore lint/suspicious/noArrayIndexKey: the lines never change
  <div key={line}>{modalContentText({ children: `${line + 1}. A line of a long text.` })}</div>
));
const success = { type: 'success', message: 'List saved' } as const;
const failure = { type: 'error', message: 'Sounds not saved', description: 'Check the network.' } as const;

/**
 * For feedback, `type !== 'feedback' && shortText` is `false`, which React renders as nothing.
 * `messages` is passed to all types in the first two rows, so each is seen with the same input.
 */
export default function ModalStates() {
  return (
    <>
      <Row caption="types">
        {TYPES.map((type) => (
          <Opener key={type} name={type} type={type} messages={[success]}>
            {type !== 'feedback' && shortText}
          </Opener>
        ))}
      </Row>
      <Row caption="loading">
        {TYPES.map((type) => (
          <Opener key={type} name={`loading ${type}`} type={type} messages={[success]} loading>
            {type !== 'feedback' && shortText}
          </Opener>
        ))}
        <Opener name="loading secondary" title="Save the list?" loading buttonDefs={{ secondary: { loading: true } }}>
          {shortText}
        </Opener>
      </Row>
      <Row caption="other states">
        <Opener name="long text" type="informational" title="Terms">
          {longText}
        </Opener>
        <Opener name="two messages" type="feedback" messages={[success, failure]} />
        <Opener name="close button and subtitle" title="Rename" subTitle="Class 4b" closeButton>
          {shortText}
        </Opener>
        <Opener
          name="other buttons"
          title="Share"
          buttonDefs={{ primary: { label: 'Share' }, secondary: { hidden: true } }}
        >
          {shortText}
        </Opener>
      </Row>
    </>
  );
}

/**
 * Takes every modal setting except `open`, which it owns. `name` is the text on the button and is
 * not passed on to the modal.
 */
function Opener({ name, children, ...modal }: Omit<TavloModalProps, 'open'> & { name: string; children?: ReactNode }) {
  const [open, setOpen] = useState(false);
  const close = () => setOpen(false);
  // The default applies only when no title is given: type `warning` gets `Your list is not saved`,
  // while `Rename` stays. Without a type, the transactional title is the fallback. `title` follows
  // the spread in the modal, so this result wins.
  const { title = TITLES[modal.type ?? 'transactional'], buttonDefs } = modal;
  return (
    <>
      <TavloButton drawingStyle="outlined" level="secondary" onClick={() => setOpen(true)}>
        {name}
      </TavloButton>
      <TavloModal
        {...modal}
        title={title}
        open={open}
        onClose={close}
        buttonDefs={{ ...buttonDefs, primary: { onClick: close, ...buttonDefs?.primary } }}
      >
        {children}
      </TavloModal>
    </>
  );
}
