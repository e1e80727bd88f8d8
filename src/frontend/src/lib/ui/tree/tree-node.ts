import type { ReactNode } from 'react';

/** One thing in a tree. Callers add what they need to know of it. */
export type TreeNode = {
  id: string;
  title: string;
  icon?: ReactNode;
  /** Stands at the right end, such as a count. */
  meta?: ReactNode;
  /** Present on all that can be opened, be it empty or not loaded yet. */
  children?: readonly TreeNode[];
};

export type TreePlace<Node> = {
  node: Node;
  /** 1 for the outermost. */
  level: number;
  /** Among its siblings, from 1. */
  position: number;
  siblings: number;
};

/**
 * The nodes that show, in their order: those within closed ones are left out. While something moves, folders that were loaded
 * one after the other may both hold it: it shows once, as a second row of the same id would stay behind for ever.
 */
export function listShownNodes<Node extends TreeNode>(
  nodes: readonly Node[],
  expanded: ReadonlySet<string>,
): TreePlace<Node>[] {
  const places: TreePlace<Node>[] = [];
  const shown = new Set<string>();
  const add = (siblings: readonly Node[], level: number) => {
    for (const [index, node] of siblings.entries()) {
      if (shown.has(node.id)) continue;
      shown.add(node.id);
      places.push({ node, level, position: index + 1, siblings: siblings.length });
      // The nodes of one tree are all of one kind, which a type that contains itself cannot say.
      if (node.children && expanded.has(node.id)) add(node.children as readonly Node[], level + 1);
    }
  };
  add(nodes, 1);
  return places;
}

/** The index of the node that holds the one at `index`, -1 for the outermost. */
export function parentIndexOf(places: readonly TreePlace<TreeNode>[], index: number): number {
  let parent = index - 1;
  while (parent >= 0 && places[parent]!.level >= places[index]!.level) parent--;
  return parent;
}
