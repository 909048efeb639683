import { QUILVANE_FONT_FAMILY, TavloTypography } from '#design';
import type { Direction } from '#i18n';
import { screens } from './screens.tsx';

/** The components of the portal's pages in all their states. */
export function PortalPages({ dir }: { dir: Direction }) {
  return (
    <main className="portal-pages" style={{ fontFamily: QUILVANE_FONT_FAMILY }}>
      <TavloTypography variant="headerD" componentType="h1">
        Pages of the portal
      </TavloTypography>
      <div className="portal-frames">
        {Object.entries(screens).map(([name, { title, width = 1000, height = 480 }]) => (
          <figure key={name}>
            <iframe title={title} src={`?dir=${dir}&only=${name}`} style={{ width, height }} />
            <figcaption>{title}</figcaption>
          </figure>
        ))}
      </div>
    </main>
  );
}
