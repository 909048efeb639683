import { useEffect, useState } from 'react';
import { MAX_ITEMS } from '#common';
import { isComposing, TavloButton, TavloInput, TavloTypography } from '#design';
import { useFormatter } from '#i18n/spinner';
import { focusElement } from '#webcommon';
import { ElementId, itemInputId } from '../element-id.ts';
import { canBeKept, MAX_TEXT_LENGTH, shortened, withImported } from '../model/index.ts';
import { useSpinnerApp, useSpinnerState } from '../spinner-context.ts';
import { AddEditListButtons } from './add-edit-list-buttons.tsx';
import { AddEditListItems } from './add-edit-list-items.tsx';
import { Confirmations } from './confirmations.tsx';
import { UploadCSV } from './upload-csv.tsx';
import { useShake } from './use-shake.ts';
import './editor.css';

/** Creates or edits a list. The wheel previews the changes; only Done saves them. */
export function AddEditList() {
  const { formatMessage } = useFormatter();
  const { spinner } = useSpinnerApp();
  const draft = useSpinnerState((state) => state.draft);
  const [isImporting, setImporting] = useState(false);
  const [shakeRef, shakeAtLimit] = useShake();
  useEffect(() => {
    focusElement(document.getElementById(isImporting ? ElementId.importBackButton : ElementId.importListButton));
  }, [isImporting]);
  // When the editor closes, the focus goes to the list button.
  useEffect(() => () => focusElement(document.getElementById(ElementId.spinnerListButton)), []);
  if (!draft) return null;

  const { list, isNew } = draft;
  const rename = (name: string) =>
    spinner.changeDraft((now) => ({ ...now, list: { ...now.list, list_name: shortened(name) } }));

  if (isImporting) {
    return (
      <section id={ElementId.addEditListScreen} className="drawer-screen editor">
        <UploadCSV
          name={list.list_name}
          onRename={rename}
          onImport={(entries) => {
            spinner.changeDraft((now) => withImported(now, entries));
            setImporting(false);
          }}
          onCancel={() => setImporting(false)}
        />
        <Confirmations />
      </section>
    );
  }
  return (
    <section id={ElementId.addEditListScreen} className="drawer-screen editor">
      <header className="editor-header">
        <TavloTypography variant="headerE" componentType="h2">
          {formatMessage({ id: isNew ? 'common.createList' : 'common.editList' })}
        </TavloTypography>
        <TavloButton
          id={ElementId.importListButton}
          drawingStyle="text"
          colorTheme="grey"
          size="small"
          endIcon={<i className="icon-import" />}
          disabled={list.list_value.length >= MAX_ITEMS}
          onClick={() => setImporting(true)}
        >
          {formatMessage({ id: 'addEditList.importList' })}
        </TavloButton>
      </header>
      <div ref={shakeRef}>
        <TavloInput
          id={ElementId.listTitleInput}
          label={formatMessage({ id: 'common.name' })}
          value={list.list_name}
          fullWidth
          inputProps={{
            id: ElementId.listTitleInput,
            maxLength: MAX_TEXT_LENGTH,
            autoComplete: 'off',
            'aria-label': list.list_name ? undefined : formatMessage({ id: 'addEditList.enterListName' }),
            onKeyDown: (event) => {
              shakeAtLimit(event);
              if (event.key !== 'Enter' || isComposing(event)) return;
              focusElement(document.getElementById(itemInputId(0)));
            },
          }}
          onChange={(event) => rename(event.target.value)}
        />
      </div>
      <AddEditListItems draft={draft} />
      <AddEditListButtons
        canSave={canBeKept(draft)}
        saveLabel={formatMessage({ id: 'addEditListButtons.done' })}
        onSave={() => spinner.keepDraft()}
        onCancel={() => spinner.cancelEditing()}
        onDelete={isNew ? undefined : () => spinner.ask('delete')}
      />
      <Confirmations />
    </section>
  );
}
