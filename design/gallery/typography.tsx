import { TavloTypography, type TavloTypographyVariant } from '../index.ts';
import { Row } from './frame/row.tsx';

export const title = 'Typography';

const VARIANTS: TavloTypographyVariant[] = [
  'headerA',
  'headerB',
  'headerC',
  'headerD',
  'headerE',
  'subtitleA',
  'subtitleB',
  'subtitleC',
  'subtitleD',
  'body',
  'bodyLink',
  'button1',
  'button1Uppercase',
  'button2Uppercase',
  'button3',
  'small',
  'smallUppercase',
  'eyebrow',
  'eyebrowUppercase',
];

export default function TypographyStates() {
  return (
    <>
      {VARIANTS.map((variant) => (
        <Row key={variant} caption={variant}>
          <TavloTypography variant={variant} componentType="div">
            Draw a name
          </TavloTypography>
        </Row>
      ))}
      <Row caption="scripts">
        <TavloTypography variant="subtitleA" componentType="div">
          Čeština · Ελληνικά · Русский · العربية · עברית · ไทย · Tiếng Việt
        </TavloTypography>
      </Row>
    </>
  );
}
