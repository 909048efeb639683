import check from '@mdi/svg/svg/check.svg';
import { memo, useCallback } from 'react';
import { TavloLoading } from '#design';
import { useFormatter } from '#i18n/whiteboard';
import type { PagePreview } from '#whiteboard';
import { useBoard } from '../board/index.ts';
import { Glyph, useKeyGrid } from '../controls/index.ts';

/** All pages of a document. Their thumbnails are loaded when they scroll into view. */
export function PageGrid() {
  const { formatMessage } = useFormatter();
  const { board, state: pages } = useBoard(({ documentPreview }) => documentPreview.allPages);
  const { documentPreview } = board.sdk;
  const keys = useKeyGrid<HTMLFieldSetElement>();
  const toggle = useCallback((page: number) => documentPreview.togglePageSelected(page), [documentPreview]);
  const showVisible = () => {
    const grid = keys.ref.current;
    const tile = grid?.querySelector('button');
    if (!grid || !tile) return;
    const columns = Math.max(1, Math.floor(grid.clientWidth / tile.offsetWidth));
    const row = tile.offsetHeight + Number.parseFloat(getComputedStyle(grid).rowGap);
    documentPreview.setVisiblePage(Math.floor(grid.scrollTop / row) * columns);
  };
  return (
    <fieldset {...keys} className="PageGrid" aria-label={formatMessage({ id: 'pages.label' })} onScroll={showVisible}>
      {pages.map((page) => (
        <PageTile key={page.pageIndex} page={page} onToggle={toggle} />
      ))}
    </fieldset>
  );
}

interface PageTileProps {
  page: PagePreview;
  onToggle: (pageIndex: number) => void;
}

const PageTile = memo(({ page, onToggle }: PageTileProps) => {
  const { formatMessage } = useFormatter();
  const { pageIndex, pageNumber, isSelected, thumbnailBase64, metadata } = page;
  return (
    <button
      type="button"
      aria-pressed={isSelected}
      aria-label={formatMessage({ id: 'pages.page' }, { number: pageNumber })}
      className="PageTile"
      onClick={() => onToggle(pageIndex)}
    >
      <span className="picture">
        {thumbnailBase64 ? (
          <img src={thumbnailBase64} alt="" draggable={false} />
        ) : (
          !metadata && <TavloLoading size="small" aria-hidden />
        )}
      </span>
      <span aria-hidden>{pageNumber}</span>
      <span className="mark">{isSelected && <Glyph source={check} />}</span>
    </button>
  );
});
