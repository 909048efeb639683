/*
 * Shows text links and button links in every mode listed below, one row per mode, with the same
 * nine examples in each: normal, new window, small, loading, disabled and as a button, then three
 * button links.
 */
import { type LinkMode, TavloButtonLink, TavloLink } from '../index.ts';
import { Row } from './frame/row.tsx';

export const title = 'Link and button link';

/**
 * The row's ground is dark only for the mode `dark`; the other three stand on the normal one.
 */
const MODES: LinkMode[] = ['white', 'light', 'dark', 'error'];

/**
 * `#link` is also the id the gallery gives this section, from the file's name, so following such a
 * link stays on the page.
 */
export default function LinkStates() {
  return MODES.map((mode) => (
    <Row key={mode} caption={mode} dark={mode === 'dark'}>
      <TavloLink mode={mode} href="#link">
        Support
      </TavloLink>
      <TavloLink mode={mode} href="?new" target="_blank">
        Terms of use
      </TavloLink>
      <TavloLink mode={mode} href="#link" size="small">
        Small
      </TavloLink>
      <TavloLink mode={mode} href="#link" loading>
        Loading
      </TavloLink>
      <TavloLink mode={mode} href="#link" disabled>
        Disabled
      </TavloLink>
      <TavloLink mode={mode} component="button">
        A button
      </TavloLink>
      <TavloButtonLink mode={mode} iconName="icon-download">
        Download
      </TavloButtonLink>
      <TavloButtonLink mode={mode} iconName="icon-download" loading>
        Download
      </TavloButtonLink>
      <TavloButtonLink mode={mode} iconName="icon-download" disabled>
        Download
      </TavloButtonLink>
    </Row>
  ));
}
