import { type Effect, isObject } from '../document/document.ts';
import { valueIn } from '../document/record-values.ts';
import { isSame } from '../observable-values.ts';
import { type BoardRecord, type Change, type EntryField, entryFields, type Step } from '../records/index.ts';
import { idOf, type SlideRecords } from './recorded-slide.ts';

/** The changes that turn one state of a slide into another. */
export function changesBetween(before: SlideRecords, after: SlideRecords): Change[] {
  const gone = [...before.keys()].filter((id) => !after.has(id));
  return [
    ...gone.map((id): Change => ({ type: 'remove', id })),
    ...[...after.values()].flatMap((record) => changesOf(before.get(record.id), record)),
  ];
}

/** What a step changed on one slide, as changes that can be applied without the rest of the board. */
export function changesOn(slide: string, effects: readonly Effect[]): Change[] {
  return effects.flatMap(({ before, after }) => {
    const [was, is] = [before, after].map((record) => (isOn(slide, record) ? record : undefined));
    if (is) return changesOf(was, is);
    return was ? [{ type: 'remove', id: was.id }] : [];
  });
}

/**
 * The same, for a user who edits a recorded state of the slide: the changes are taken as she made them, not as the
 * board applied them.
 */
export function changesElsewhere(
  slide: string,
  { changes }: Step,
  records: SlideRecords,
  recordOf: (id: string) => BoardRecord | undefined,
): Change[] {
  return changes.flatMap((change): Change[] => {
    const id = idOf(change);
    if (change.type === 'put' || change.type === 'restore') {
      const record = change.type === 'put' ? change.record : recordOf(id);
      return isOn(slide, record) ? [{ type: 'put', record }] : [];
    }
    if (!records.has(id) || id === slide) return [];
    if (change.type === 'set' && change.field === 'slide') return [{ type: 'remove', id }];
    return [change];
  });
}

function isOn(slide: string, record: BoardRecord | undefined): record is BoardRecord {
  return record !== undefined && isObject(record) && record.slide === slide;
}

function changesOf(before: BoardRecord | undefined, after: BoardRecord): Change[] {
  if (before === after) return [];
  const { id } = after;
  if (before?.kind !== after.kind) return [{ type: 'put', record: after }];
  const fields = new Set([...Object.keys(before), ...Object.keys(after)]);
  return [...fields].flatMap((field): Change[] => {
    const [was, is] = [valueIn(before, field), valueIn(after, field)];
    if (isSame(was, is)) return [];
    if (!isEntryField(field)) return [{ type: 'set', id, field, ...(is !== undefined && { value: is }) }];
    const keys = new Set([...Object.keys(was ?? {}), ...Object.keys(is ?? {})]);
    return [...keys].flatMap((key): Change[] => {
      const value = valueIn(after, field, key);
      if (value === valueIn(before, field, key)) return [];
      return [{ type: 'entry', id, field, key, ...(value !== undefined && { value }) }];
    });
  });
}

function isEntryField(field: string): field is EntryField {
  return entryFields.includes(field as EntryField);
}
