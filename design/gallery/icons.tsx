/*
 * Lists the icons by reading the stylesheet as text, so a new glyph shows up here without a change
 * to this file. Names that start with `icon-number-` go to a row of their own, without captions.
 */
import styles from '../assets/tavlo_icon_24x24.css?raw';
import { TavloTypography } from '../index.ts';
import { Row } from './frame/row.tsx';

export const title = 'Icons';

/**
 * Matches only rules that start a line: `.icon-check::before` gives `icon-check`. The `m` flag
 * lets `^` match at each line, and `matchAll` throws without `g`.
 */
const names = [...styles.matchAll(/^\.(icon-[a-z0-9-]+)::before/gm)].map(([, name]) => name!);
const counts = names.filter((name) => name.startsWith('icon-number-'));

export default function IconStates() {
  return (
    <>
      <Row caption="glyphs">
        {names
          .filter((name) => !counts.includes(name))
          .map((name) => (
            <div key={name} className="gallery-icon">
              <i className={name} />
              <TavloTypography variant="eyebrow">{name.slice('icon-'.length)}</TavloTypography>
            </div>
          ))}
      </Row>
      <Row caption="counts">
        {counts.map((name) => (
          <i key={name} className={name} />
        ))}
      </Row>
    </>
  );
}
