import { isToolId } from '#common';
import { useFormatter } from '#i18n';
import { getToolImage, getToolLabel } from '../launcher-tools.ts';

/** The dragged tool, as it follows the pointer. */
export function DragPreview({ itemId }: { itemId: string }) {
  const { formatMessage } = useFormatter();
  if (!isToolId(itemId)) return null;
  const image = getToolImage(itemId);
  const label = getToolLabel(itemId);
  const Icon = typeof image === 'string' ? undefined : image;
  return (
    <div className="DragPreview" data-testid="drag-preview">
      {typeof image === 'string' && <img className="DragPreviewIcon" src={image} alt="" />}
      {Icon && (
        <span className="DragPreviewIcon">
          <Icon width="100%" height="100%" />
        </span>
      )}
      <span className="large-regular-text DragPreviewLabel">{label ? formatMessage({ id: label }) : ''}</span>
    </div>
  );
}
