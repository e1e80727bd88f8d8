type IsSame = (one: unknown, other: unknown) => boolean;

/** The fields that have another value in `item` than in `since`. */
export function findChangedFields<Item extends object>(
  item: Item,
  since: Item,
  fields: readonly (keyof Item)[],
  isSame: IsSame = isSameValue,
): Partial<Item> {
  return pickFields(
    item,
    fields.filter((field) => !isSame(item[field], since[field])),
  );
}

/** An answer of the server with all that the user has changed since the request was made. */
export function mergeFields<Item extends object>(
  answer: Item,
  { item, since }: { item: Item; since: Item },
  fields: readonly (keyof Item)[],
  isSame: IsSame = isSameValue,
): Item {
  const kept = fields.filter(
    (field) => !isSame(item[field], since[field]) || isSame(item[field], answer[field]),
  );
  return { ...answer, ...pickFields(item, kept) };
}

export function pickFields<Item extends object>(item: Item, fields: readonly (keyof Item)[]): Partial<Item> {
  // All names are fields of the item, which `fromEntries` cannot tell.
  return Object.fromEntries(fields.map((field) => [field, item[field]])) as Partial<Item>;
}

/**
 * The server trims some texts. That is no change, or it would take away the blank that the user has typed before the
 * next word.
 */
function isSameValue(one: unknown, other: unknown): boolean {
  if (typeof one === 'string' && typeof other === 'string') return one.trim() === other.trim();
  return JSON.stringify(one) === JSON.stringify(other);
}
