import { isRecord, type JsonRecord, listOf, recordOf } from '#shared/values/unknown-values.js';

/** Each node's parent, by their ids. */
type Parents = ReadonlyMap<string, string>;

/**
 * The messages of the thread that ends at `currentNode`, the first one first. All others are versions of questions and
 * answers that the user has left.
 */
export function walkMappingTree(mapping: JsonRecord, currentNode: unknown): JsonRecord[] {
  const parents = findParents(mapping);
  const isKnown = typeof currentNode === 'string' && Object.hasOwn(mapping, currentNode);
  const end = isKnown ? currentNode : findEnd(mapping, parents);
  if (end === undefined) return [];
  return [...climb(end, mapping, parents)]
    .reverse()
    .map((id) => recordOf(mapping[id]).message)
    .filter(isRecord);
}

/** The last node of each thread, by which `walkMappingTree` finds it. */
export function listThreadEnds(mapping: JsonRecord): string[] {
  const inner = new Set(findParents(mapping).values());
  return Object.keys(mapping).filter((id) => !inner.has(id));
}

/** Newer exports name only each node's parent, some older ones only its children. */
function findParents(mapping: JsonRecord): Parents {
  const parents = new Map<string, string>();
  for (const [id, node] of Object.entries(mapping)) {
    for (const child of listOf(recordOf(node).children)) {
      if (typeof child === 'string' && !parents.has(child)) parents.set(child, id);
    }
  }
  for (const [id, node] of Object.entries(mapping)) {
    const { parent } = recordOf(node);
    if (typeof parent === 'string') parents.set(id, parent);
    else if (parent === null) parents.delete(id);
  }
  return parents;
}

/** The node itself and all above it. */
function* climb(start: string, mapping: JsonRecord, parents: Parents): Generator<string> {
  const passed = new Set<string>();
  for (
    let id: string | undefined = start;
    id !== undefined && Object.hasOwn(mapping, id) && !passed.has(id);
    id = parents.get(id)
  ) {
    passed.add(id);
    yield id;
  }
}

/** The newest end of a thread. When times do not tell, the end of the largest branch at each fork. */
function findEnd(mapping: JsonRecord, parents: Parents): string | undefined {
  const ids = Object.keys(mapping);
  const inner = new Set(parents.values());
  const times = new Map(ids.filter((id) => !inner.has(id)).map((id) => [id, findTime(id)]));
  const newest = Math.max(...times.values());
  const [end, ...others] = [...times.keys()].filter((id) => times.get(id) === newest);
  return others.length === 0 && end !== undefined ? end : findLargestEnd(mapping, parents);

  function findTime(id: string): number {
    for (const node of climb(id, mapping, parents)) {
      const time = recordOf(recordOf(mapping[node]).message).create_time;
      if (typeof time === 'number') return time;
    }
    return 0;
  }
}

function findLargestEnd(mapping: JsonRecord, parents: Parents): string | undefined {
  const ids = Object.keys(mapping);
  const sizes = countDescendants(mapping, parents);
  const passed = new Set<string>();
  let end: string | undefined;
  let next = ids.find((id) => !parents.has(id)) ?? ids[0];
  while (next !== undefined) {
    end = next;
    passed.add(end);
    const children = ids.filter((id) => parents.get(id) === end && !passed.has(id));
    next = children.sort((a, b) => sizes.get(b)! - sizes.get(a)!)[0];
  }
  return end;
}

/** How many nodes each one has below it, itself included. */
function countDescendants(mapping: JsonRecord, parents: Parents): Map<string, number> {
  const counts = new Map<string, number>();
  for (const id of Object.keys(mapping)) {
    for (const ancestor of climb(id, mapping, parents)) counts.set(ancestor, (counts.get(ancestor) ?? 0) + 1);
  }
  return counts;
}
