type Item = { id: string; selected?: boolean };

/** What the widget notes for its own screen, and what is never saved. */
const PASSING_FIELDS = new Set(['measured', 'dragging', 'resizing', 'imagePreview', 'uploadedFile']);

/**
 * The nodes or edges of another window, together with what has changed here since both windows had the same ones. What
 * one window has changed outlives its deletion in the other.
 */
export function mergeChanges<Listed extends Item>(
  common: Listed[],
  ours: Listed[],
  theirs: Listed[],
): Listed[] {
  const [known, here, there] = [common, ours, theirs].map(
    (list) => new Map(list.map((item) => [item.id, item])),
  );
  const hasChanged = (item: Listed) => {
    const before = known!.get(item.id);
    return !before || (item !== before && contentOf(item) !== contentOf(before));
  };
  const merged = theirs.flatMap((item) => {
    const own = here!.get(item.id);
    if (!own) return hasChanged(item) ? [item] : [];
    // The same object, so that nothing is drawn again that looks the same.
    if (hasChanged(own) || contentOf(own) === contentOf(item)) return [own];
    // Each window has its own selection: a key press would delete what was selected elsewhere.
    return [{ ...item, selected: own.selected }];
  });
  return [...merged, ...ours.filter((item) => !there!.has(item.id) && hasChanged(item))];
}

/** All of nodes and edges that matters to other windows. */
export function summarise(items: Item[]): string {
  return items.map(contentOf).join();
}

function contentOf({ selected, ...content }: Item): string {
  return JSON.stringify(content, (key, value) => (PASSING_FIELDS.has(key) ? undefined : value));
}
