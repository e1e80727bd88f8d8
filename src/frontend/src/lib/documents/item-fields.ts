type IsSame = (one: unknown, other: unknown) => boolean;

/** What has another value in `item` than in `since`. */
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
  // Each name is one of the item's own.
  return Object.fromEntries(fields.map((field) => [field, item[field]])) as Partial<Item>;
}

/** The server trims some texts, which must not take away the blank before the next word. */
function isSameValue(one: unknown, other: unknown): boolean {
  if (typeof one === 'string' && typeof other === 'string') return one.trim() === other.trim();
  return JSON.stringify(one) === JSON.stringify(other);
}
