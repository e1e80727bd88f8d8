/*
 * Puts into words who wrote a note, with a genus turned into its label and, where there are any,
 * the sources it was drawn from.
 */
import { GENUS_LABELS } from '#lib/words/genera.js';
import type { IdentityItem } from '#shared/lumora/lumora-identity.js';
import { ownValue } from '#shared/values/unknown-values.js';

/** Who has written a note, and out of what. */
export function describeAuthor({ type, genus, ...item }: IdentityItem): string {
  const author = nameGenus(genus ?? '');
  if (type === 'aside') return `${author || 'A model'}, in the margin of a flow`;
  const sources = ('sourceGenera' in item && item.sourceGenera) || [];
  return sources.length > 0 ? `${author}, from what ${join(sources.map(nameGenus))} noted` : author;
}

function nameGenus(genus: string): string {
  return genus === 'local' ? 'A model on this computer' : (ownValue(GENUS_LABELS, genus) ?? genus);
}

function join(names: string[]): string {
  // Names land inside a sentence here, so "A model on this computer" becomes "a model on this
  // computer".
  return new Intl.ListFormat('en').format(names.map((name) => name.replace(/^A /, 'a ')));
}
