import { isToolId } from '#common';
import { ToolLabel } from '../tool-label.tsx';
import { getTool } from '../tools/index.ts';
import { useToolName } from '../use-tool-name.ts';

/** The image of the dragged tool that follows the pointer. */
export function DragPreview({ itemId }: { itemId: string }) {
  const nameOf = useToolName();
  if (!isToolId(itemId)) return null;
  const image = getTool(itemId)?.icon;
  const Icon = typeof image === 'string' ? undefined : image;
  return (
    <div className="DragPreview" data-testid="drag-preview">
      {typeof image === 'string' && <img className="DragPreviewIcon" src={image} alt="" />}
      {Icon && (
        <span className="DragPreviewIcon">
          <Icon width="100%" height="100%" />
        </span>
      )}
      <ToolLabel name={nameOf(itemId)} />
    </div>
  );
}
