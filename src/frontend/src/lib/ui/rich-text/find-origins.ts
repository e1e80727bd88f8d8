import type { Node } from '@tiptap/pm/model';
import { findHunks } from '../../documents/diff-lists.js';

/**
 * Where a node comes from: the place of the same one among the old nodes, and whether it was changed since. A new node
 * has no place there.
 */
export type Origin = { place?: number; isUntouched: boolean };

/** For each part of a node, where it comes from. */
export function findOrigins(before: Node, after: Node): Origin[] {
  const origins: Origin[] = [];
  let place = 0;
  const takeSame = (end: number) => {
    while (origins.length < end) origins.push({ place: place++, isUntouched: true });
  };
  for (const hunk of findHunks(before.children.map(keyOf), after.children.map(keyOf))) {
    takeSame(hunk.otherStart);
    for (; origins.length < hunk.otherEnd; place++) {
      origins.push({ place: place < hunk.end ? place : undefined, isUntouched: false });
    }
    place = hunk.end;
  }
  takeSame(after.childCount);
  return origins;
}

const keys = new WeakMap<Node, string>();

/** A text by which nodes are compared: it is the same for equal ones. */
export function keyOf(node: Node): string {
  const key = keys.get(node) ?? JSON.stringify(node.toJSON());
  keys.set(node, key);
  return key;
}
