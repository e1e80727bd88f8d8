import type { SavedGraph } from '#shared/graph/graph-records.js';
import { isRecord } from '#shared/values/unknown-values.js';

type Item = { id: string; selected?: boolean };

/** What the widget notes for its own screen, and what is never saved. */
const PASSING_FIELDS = new Set(['measured', 'dragging', 'resizing', 'imagePreview', 'uploadedFile']);

export type Graph = Pick<SavedGraph, 'nodes' | 'edges'>;

/** The graph of another window, together with what has changed here since both windows had the same one. */
export function mergeGraphs(common: Graph, ours: Graph, theirs: Graph): Graph {
  const nodes = mergeChanges(common.nodes, ours.nodes, theirs.nodes);
  const ids = new Set(nodes.map(({ id }) => id));
  // One window may have joined a node to another that was deleted elsewhere.
  const edges = mergeChanges(common.edges, ours.edges, theirs.edges).filter(
    ({ source, target }) => ids.has(source) && ids.has(target),
  );
  return { nodes, edges };
}

/**
 * The nodes or edges of another window, together with what has changed here since both windows had the same ones. What
 * one window has changed outlives its deletion in the other. Where both have changed one, it has the changes of both, as
 * when one window moves a note in which the other one writes.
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
    if (contentOf(own) === contentOf(item)) return [own];
    const before = known!.get(item.id);
    if (hasChanged(own)) return [before && hasChanged(item) ? mergeFields(before, own, item) : own];
    // Each window has its own selection: a key press would delete what was selected elsewhere.
    return [{ ...item, selected: own.selected }];
  });
  return [...merged, ...ours.filter((item) => !there!.has(item.id) && hasChanged(item))];
}

/** Where both have changed the same field, ours holds. */
function mergeFields<Fields extends object>(before: Fields, ours: Fields, theirs: Fields): Fields {
  const merged = { ...ours };
  for (const name of Object.keys({ ...before, ...theirs }) as (keyof Fields)[]) {
    const [known, own, other] = [before[name], ours[name], theirs[name]];
    if (name === 'data' && isRecord(known) && isRecord(own) && isRecord(other)) {
      merged[name] = mergeFields(known, own, other);
    } else if (name !== 'selected' && !PASSING_FIELDS.has(String(name)) && isSame(own, known)) {
      merged[name] = other;
    }
  }
  return merged;
}

function isSame(one: unknown, other: unknown): boolean {
  return one === other || JSON.stringify(one) === JSON.stringify(other);
}

/** All of nodes and edges that matters to other windows. */
export function summarise(items: Item[]): string {
  return items.map(contentOf).join();
}

function contentOf({ selected, ...content }: Item): string {
  return JSON.stringify(content, (key, value) => (PASSING_FIELDS.has(key) ? undefined : value));
}
