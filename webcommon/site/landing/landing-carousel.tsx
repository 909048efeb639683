import { type CSSProperties, type PointerEvent, useRef, useState } from 'react';
import { classes, TavloInteractiveIcon, VisuallyHidden } from '#design';
import { type CatalogFamily, useFormatterOf } from '#i18n';
import { landingPicture } from './landing-picture.ts';

export interface Slide {
  file: string;
  /** Message ids of the label, such as "Image 1", and of the description. */
  name: string;
  description: string;
}

const arrows = [
  {
    step: -1,
    id: 'carousel-prev_landingpage',
    className: 'carousel-prev',
    icon: 'icon-chevron-left',
    label: 'landingPage.previousImage',
  },
  {
    step: 1,
    id: 'carousel-next_landingpage',
    className: 'carousel-next',
    icon: 'icon-chevron-right',
    label: 'landingPage.nextImage',
  },
] as const;

/** Minimum length of a swipe in pixels. */
const SWIPE = 40;

/** Images of the app, shown one at a time. After the last one, the first one follows. */
export function LandingCarousel({ slides }: { slides: readonly Slide[] }) {
  const { formatMessage } = useFormatterOf<CatalogFamily>();
  const text = (id: string) => formatMessage({ id });
  const [{ current, before }, setShown] = useState({ current: 0, before: 0 });
  const [arrowLabel, setArrowLabel] = useState('');
  const [slideText, setSlideText] = useState('');
  const drag = useRef<number>(undefined);

  const show = (next: number) =>
    setShown((shown) => ({ current: (next + slides.length) % slides.length, before: shown.current }));
  const describe = ({ name, description }: Slide) => `${text(name)} - ${text(description)}`;

  function activate(arrow: (typeof arrows)[number], isByKey: boolean): void {
    setArrowLabel(text(arrow.label));
    setShown((shown) => ({
      current: (shown.current + arrow.step + slides.length) % slides.length,
      before: shown.current,
    }));
    setTimeout(() => {
      setArrowLabel('');
      if (isByKey) document.getElementById(arrow.id)?.focus();
    });
  }

  function swipe({ clientX, currentTarget }: PointerEvent): void {
    const way = clientX - (drag.current ?? clientX);
    drag.current = undefined;
    const isRtl = getComputedStyle(currentTarget).direction === 'rtl';
    if (Math.abs(way) >= SWIPE) show(current + (way > 0 === isRtl ? 1 : -1));
  }

  return (
    <div className="carousel-component spinner-carousel-container">
      <div
        className="carousel-window"
        onPointerDown={({ clientX }) => {
          drag.current = clientX;
        }}
        onPointerUp={swipe}
        onPointerCancel={() => {
          drag.current = undefined;
        }}
      >
        {slides.map((slide, index) => {
          const place = placeOf(index, current, slides.length);
          // An image that wraps around to the other side must not be visible while it moves.
          const jumps = Math.abs(place - placeOf(index, before, slides.length)) > 1;
          return (
            <img
              key={slide.file}
              id={`carousel_${index + 1}_landingpage`}
              data-testid={`carousel_${index + 1}_landingpage`}
              className={classes('carousel-slide', jumps && 'carousel-jump')}
              style={{ '--place': String(place) } as CSSProperties}
              src={landingPicture(slide.file)}
              alt={text(slide.description)}
              aria-hidden={index !== current}
              draggable={false}
            />
          );
        })}
      </div>
      {arrows.map((arrow) => (
        <span
          key={arrow.id}
          className={`${arrow.className}-wrapper`}
          onPointerEnter={() => setArrowLabel(text(arrow.label))}
          onPointerLeave={() => setArrowLabel('')}
        >
          <TavloInteractiveIcon
            id={arrow.id}
            className={arrow.className}
            iconName={arrow.icon}
            iconColor="text"
            hoverColor="purple"
            label={text(arrow.label)}
            onClick={(event) => {
              event.preventDefault();
              activate(arrow, event.detail === 0);
            }}
          />
        </span>
      ))}
      <div className="carousel-dots">
        {slides.map((slide, index) => (
          // biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/noStaticElementInteractions: keyboard users have the arrow buttons
          <div
            key={slide.file}
            id={`dot-${index + 1}`}
            data-testid={`dot-${index + 1}`}
            className={classes('carousel-dot', index === current && 'carousel-dot-current')}
            onPointerEnter={() => setSlideText(describe(slide))}
            onPointerLeave={() => setSlideText('')}
            onClick={() => {
              show(index);
              setSlideText('');
              setTimeout(() => setSlideText(describe(slide)), 100);
            }}
          />
        ))}
      </div>
      <VisuallyHidden aria-live="polite" className="hidden-element">
        {arrowLabel && `${arrowLabel} button`}
      </VisuallyHidden>
      <VisuallyHidden aria-live="polite" className="hidden-element">
        {slideText}
      </VisuallyHidden>
    </div>
  );
}

/** Position relative to the shown image: -1 for the previous one, 1 for the next one. */
function placeOf(index: number, current: number, count: number): number {
  const distance = (index - current + count) % count;
  return distance > count / 2 ? distance - count : distance;
}
