import type { WindowOwner } from '#platform/shell/wire';

/** The screen's own icons, with a view box of 16 by 16. */
const drawings = {
  globe:
    '<circle cx="8" cy="8" r="7" fill="#3aa6d8"/><path d="M1 8h14M8 1c-4 4-4 10 0 14M8 1c4 4 4 10 0 14M2.4 4.5h11.2M2.4 11.5h11.2" ' +
    'fill="none" stroke="#e9f7ff"/>',
  notes:
    '<rect x="2" y="1" width="12" height="14" rx="2" fill="#ffd76a"/><path d="M5 5h6M5 8h6M5 11h4" stroke="#8a6510" ' +
    'stroke-linecap="round"/>',
  close: '<path d="M3.5 3.5l9 9M12.5 3.5l-9 9" stroke="currentColor" stroke-linecap="round"/>',
  minimize: '<path d="M3 8h10" stroke="currentColor" stroke-linecap="round"/>',
  zoom: '<rect x="3.5" y="3.5" width="9" height="9" rx="1.2" fill="none" stroke="currentColor"/>',
  restore:
    '<rect x="3.5" y="5.5" width="7" height="7" rx="1.2" fill="none" stroke="currentColor"/>' +
    '<path d="M6 3.5h5.2a1.3 1.3 0 0 1 1.3 1.3V10" fill="none" stroke="currentColor"/>',
  back:
    '<path d="M9.5 3.5L5 8l4.5 4.5" fill="none" stroke="currentColor" stroke-width="1.3" stroke-linecap="round" ' +
    'stroke-linejoin="round"/>',
  reload:
    '<path d="M12.6 8A4.6 4.6 0 1 1 11 4.5M11.4 1.8v3h-3" fill="none" stroke="currentColor" stroke-width="1.3" ' +
    'stroke-linecap="round" stroke-linejoin="round"/>',
  displays:
    '<rect x="1.5" y="2.5" width="13" height="8.5" rx="1.2" fill="none" stroke="currentColor"/>' +
    '<path d="M8 11v2.5M5 13.5h6" stroke="currentColor" stroke-linecap="round"/>',
  check:
    '<path d="M3.5 8.5l3 3 6-7" fill="none" stroke="currentColor" stroke-width="1.5" stroke-linecap="round" stroke-linejoin="round"/>',
  more: '<path d="M6 4l4 4-4 4" fill="none" stroke="currentColor" stroke-linecap="round" stroke-linejoin="round"/>',
};

export type IconName = keyof typeof drawings;

export function icon(name: IconName): SVGSVGElement {
  const svg = document.createElementNS('http://www.w3.org/2000/svg', 'svg');
  svg.setAttribute('viewBox', '0 0 16 16');
  svg.setAttribute('aria-hidden', 'true');
  svg.innerHTML = drawings[name];
  return svg;
}

export function picture(source: string): HTMLImageElement {
  return Object.assign(new Image(), { src: source, alt: '' });
}

/** Returns a window's own icon, or that of its application. */
export function windowIcon({ traits, owner }: { traits: { icon: string | undefined }; owner: WindowOwner }): Element {
  return traits.icon ? picture(traits.icon) : icon(owner === 'browser' ? 'globe' : 'notes');
}

/** Returns an SVG element as a data address. */
export function addressOf(drawing: Element): string {
  return `data:image/svg+xml,${encodeURIComponent(new XMLSerializer().serializeToString(drawing))}`;
}
