/*
 * Builds one page from the component files in the folder above. The files are collected and sorted
 * once, when the module loads; the page then renders each one as a section with a link to it in
 * the header. The text direction is the only state: it starts from the address, picks the locale
 * for everything below, and is written back to the address when the button changes it.
 */
import { type ComponentType, useEffect, useState } from 'react';
import { type Direction, FormatterProvider } from '#i18n';
import { QUILVANE_FONT_FAMILY, RtlProvider, TavloButton, TavloTypography } from '../../index.ts';
import './gallery.css';

/** A gallery file: the states of one component. */
interface Section {
  title: string;
  default: ComponentType;
}

const asked = new URLSearchParams(location.search);
/**
 * Undefined without `only` in the address, which lets everything through below. `?only=menu,modal`
 * gives two ids; an empty `?only=` gives one empty id, which matches no file.
 */
const only = asked.get('only')?.split(',');

/**
 * The pattern covers one folder level, so files in subfolders such as this one are not sections.
 * `eager` loads the modules up front, so titles are there for sorting. `../card.tsx` is cut to
 * `card`, which serves as the value for `only`, the section's id and the link target; renaming a
 * file changes all three.
 */
const sections = Object.entries(import.meta.glob<Section>('../*.tsx', { eager: true }))
  .map(([path, section]) => ({ id: path.slice('../'.length, -'.tsx'.length), ...section }))
  .filter(({ id }) => only?.includes(id) ?? true)
  .sort((a, b) => a.title.localeCompare(b.title));

/**
 * Shows every component in all its states. The address sets the text direction, and can select components:
 * `?dir=rtl&only=menu,modal`.
 */
export function Gallery() {
  // Anything but `rtl` in the address, or nothing at all, means left to right.
  const [dir, setDir] = useState<Direction>(asked.get('dir') === 'rtl' ? 'rtl' : 'ltr');
  // Keeps the address in step, so a reload or a copied link shows the same direction. Other
  // parameters and the hash stay, and `replaceState` adds no step to the browser's history.
  useEffect(() => {
    const address = new URL(location.href);
    address.searchParams.set('dir', dir);
    history.replaceState(null, '', address);
  }, [dir]);
  return (
    <FormatterProvider locale={dir === 'rtl' ? 'ar' : 'en'} messages={NO_MESSAGES}>
      <RtlProvider>
        <header className="gallery-header" style={{ fontFamily: QUILVANE_FONT_FAMILY }}>
          <TavloTypography variant="headerD" componentType="h1">
            Component gallery
          </TavloTypography>
          <nav aria-label="Components">
            {sections.map(({ id, title }) => (
              <a key={id} href={`#${id}`}>
                {title}
              </a>
            ))}
            <a href="./overlays/index.html">Overlays</a>
            <a href={`./portal/index.html?dir=${dir}`}>Pages of the portal</a>
          </nav>
          <TavloButton
            level="secondary"
            drawingStyle="outlined"
            size="small"
            onClick={() => setDir(dir === 'rtl' ? 'ltr' : 'rtl')}
          >
            {dir === 'rtl' ? 'Left to right' : 'Right to left'}
          </TavloButton>
        </header>
        <main>
          {sections.map(({ id, title, default: States }) => (
            <section key={id} id={id} aria-labelledby={`${id}-title`}>
              <TavloTypography variant="headerC" componentType="h2" id={`${id}-title`}>
                {title}
              </TavloTypography>
              <States />
            </section>
          ))}
        </main>
      </RtlProvider>
    </FormatterProvider>
  );
}

/** Without messages, the library shows its English default texts. */
const NO_MESSAGES = {};
