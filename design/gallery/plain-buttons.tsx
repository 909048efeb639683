import { Row } from './frame/row.tsx';

export const title = 'Plain buttons on a dark scene';

const states = [
  { title: 'at rest' },
  { title: 'focused', className: 'is-focus-visible' },
  { title: 'disabled', disabled: true },
];

export default function PlainButtonStates() {
  return (
    <>
      <Row caption="tavlo-primary-white-filled" dark>
        {states.map(({ title, className = '', disabled }) => (
          <button key={title} type="button" className={`tavlo-primary-white-filled ${className}`} disabled={disabled}>
            Roll, {title}
          </button>
        ))}
      </Row>
      <Row caption="interactive-icon-white" dark>
        {states.map(({ title, className = '', disabled }) => (
          <button
            key={title}
            type="button"
            aria-label={`Settings, ${title}`}
            className={`interactive-icon-white ${className}`}
            disabled={disabled}
          >
            <i className="icon-settings" />
          </button>
        ))}
      </Row>
    </>
  );
}
