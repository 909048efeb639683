/*
 * Shows every screen from `screens` in a frame of its own, with its title below. Each frame loads
 * this same page with `?screen=` and the screen's key, which makes the page render that one screen
 * instead of this list.
 */
import { QUILVANE_FONT_FAMILY, TavloTypography } from '#design';
import { screens } from './screens.tsx';

/** Both overlays above animated content, each with its remote control beside it. */
export function Overlays() {
  // The keys go into the addresses unchanged, so they have to match the lookup at the page's
  // start; an unknown key would bring up this list again inside the frame.
  return (
    <main style={{ fontFamily: QUILVANE_FONT_FAMILY }}>
      <TavloTypography variant="headerD" componentType="h1">
        Overlays and their remote controls
      </TavloTypography>
      <div className="overlays-pairs">
        {Object.entries(screens).map(([name, { title, isRemote }]) => (
          <figure key={name}>
            <div className={isRemote ? 'overlays-remote' : 'overlays-lesson'}>
              <iframe title={title} src={`?screen=${name}`} />
            </div>
            <figcaption>{title}</figcaption>
          </figure>
        ))}
      </div>
    </main>
  );
}
