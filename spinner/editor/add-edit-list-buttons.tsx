import { TavloButton } from '#design';
import { useFormatter } from '#i18n/spinner';
import { ElementId } from '../element-id.ts';

interface Props {
  canSave: boolean;
  saveLabel: string;
  onSave: () => void;
  onCancel: () => void;
  /** Missing if there is nothing to delete. */
  onDelete?: () => void;
}

/** The buttons at the bottom of the list editor and of its import screen. */
export function AddEditListButtons({ canSave, saveLabel, onSave, onCancel, onDelete }: Props) {
  const { formatMessage } = useFormatter();
  return (
    <footer className="editor-buttons">
      {onDelete && (
        <TavloButton id={ElementId.deleteListButton} drawingStyle="text" onClick={onDelete}>
          {formatMessage({ id: 'addEditListButtons.delete' })}
        </TavloButton>
      )}
      <TavloButton id={ElementId.cancelListButton} level="secondary" drawingStyle="outlined" onClick={onCancel}>
        {formatMessage({ id: 'common.cancel' })}
      </TavloButton>
      <TavloButton id={ElementId.saveListButton} disabled={!canSave} onClick={onSave}>
        {saveLabel}
      </TavloButton>
    </footer>
  );
}
