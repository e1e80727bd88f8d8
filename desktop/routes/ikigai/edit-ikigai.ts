/*
 * Applies one edit to an ikigai document and returns a new document, leaving the given one
 * untouched; storing it is up to the caller. Edits of the guiding star and the center are handled
 * directly, while the rest name a region by `key` and go through `editItems`. Input comes from a
 * request and is unchecked, so bad values end in a `Refusal` with a status.
 */
import type { IkigaiDocument, IkigaiItem } from '#shared/profile/ikigai.js';
import { cutText } from '#shared/texts/cut-text.js';
import { TEXT_LIMITS } from '#shared/texts/text-limits.js';
import { type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import {
  cleanItemText,
  createItem,
  IKIGAI_REGIONS,
  itemsOf,
  toRegions,
} from '../../utils/profile/ikigai/ikigai-regions.js';
import { readItems } from '../../utils/profile/ikigai/ikigai-store.js';
import { Refusal } from '../../utils/system/http/refusal.js';

/** The document after one edit by the user. What they touch is theirs from then on. */
export function editIkigai(document: IkigaiDocument, edit: JsonRecord): IkigaiDocument {
  // Only a real `true` switches it on; the text 'true' or a missing value switches it off.
  if (edit.op === 'set-guiding-star') return { ...document, guidingStar: edit.enabled === true };
  if (edit.op === 'set-center') {
    const statement = cutText(textOf(edit.statement).trim(), TEXT_LIMITS.ikigaiStatement);
    if (!statement) throw new Refusal(400, 'Center statement cannot be empty');
    // The mark tells a later drawing to keep this statement and offer its own as a suggestion.
    return { ...document, center: { ...document.center, statement, editedByUser: true } };
  }
  // Looking the key up in the known regions keeps arbitrary property names out; 'center' is
  // refused here as well.
  const region = IKIGAI_REGIONS.find((each) => each === edit.key);
  if (!region) throw new Refusal(400, `Unknown key: ${edit.key}`);
  const items = itemsOf(document);
  return { ...document, ...toRegions({ ...items, [region]: editItems(items[region], edit) }) };
}

function editItems(items: IkigaiItem[], { op, itemId, text, item, place }: JsonRecord): IkigaiItem[] {
  if (op === 'add-item') {
    return [...items, createItem({ text: requireText(text), evidence: [], locked: true, source: 'user' })];
  }
  if (op === 'restore-item') {
    // The item comes back from the client, so it is read like stored data; anything unusable
    // yields an empty list.
    const [removed] = readItems([item]);
    if (!removed) throw new Refusal(400, 'There is nothing to restore');
    // Dropping an entry with the same id first means that restoring twice leaves one copy.
    const others = items.filter(({ id }) => id !== removed.id);
    // Place 1 in [a, b] gives [a, removed, b]. A missing or unreadable place becomes 0, the start,
    // and one past the end appends.
    return others.toSpliced(Number(place) || 0, 0, { ...removed, text: requireText(removed.text) });
  }
  // The remaining ops need an existing entry, so an unknown op with an unknown id is answered with
  // 404, not 400.
  const found = items.find(({ id }) => id === itemId);
  if (!found) throw new Refusal(404, 'Item not found');
  const replace = (item: IkigaiItem) => items.map((each) => (each === found ? item : each));
  switch (op) {
    case 'edit-item':
      return replace({ ...found, text: requireText(text), source: 'user', locked: true });
    case 'toggle-lock':
      return replace({ ...found, locked: !found.locked });
    case 'remove-item':
      return items.filter((each) => each !== found);
    default:
      throw new Refusal(400, `Unknown op: ${op}`);
  }
}

function requireText(value: unknown): string {
  const text = cleanItemText(textOf(value));
  if (!text) throw new Refusal(400, 'Item text cannot be empty');
  return text;
}
