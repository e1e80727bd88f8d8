import { type DragEvent, useEffect, useRef, useState } from 'react';
import { parentIndexOf, type TreeNode, type TreePlace } from './tree-node.js';

export type TreeMoves<Node> = {
  /**
   * Whether a node may go there; null stands for the outermost level. It is not asked about the place where the node is
   * already, nor about places within the node itself.
   */
  canMove: (node: Node, into: Node | null) => boolean;
  onMove: (node: Node, into: Node | null) => void;
};

type TreeDragOptions<Node> = {
  places: readonly TreePlace<Node>[];
  moves?: TreeMoves<Node>;
  /** Opens a closed node, so that the pointer gets at what is within. */
  onExpand: (node: Node) => void;
};

const OPEN_AFTER_MS = 700;
/** Stands for the index of what holds the outermost nodes. */
const OUTSIDE = -1;

/** Nodes that are dragged into others. A drop on one that can hold nothing goes to where that one is. */
export function useTreeDrag<Node extends TreeNode>({ places, moves, onExpand }: TreeDragOptions<Node>) {
  const [dragged, setDragged] = useState<Node | null>(null);
  /** Undefined while the pointer is over no fitting place. */
  const [target, setTarget] = useState<Node | null | undefined>(undefined);
  const opening = useRef<{ id?: string; timer?: ReturnType<typeof setTimeout> }>({});
  useEffect(() => () => clearTimeout(opening.current.timer), []);

  const openAtRest = (node: Node | undefined) => {
    if (node?.id === opening.current.id) return;
    clearTimeout(opening.current.timer);
    opening.current = { id: node?.id, timer: node && setTimeout(onExpand, OPEN_AFTER_MS, node) };
  };

  const end = () => {
    openAtRest(undefined);
    setDragged(null);
    setTarget(undefined);
  };

  const isWithinDragged = (index: number): boolean =>
    index >= 0 && (places[index]!.node.id === dragged?.id || isWithinDragged(parentIndexOf(places, index)));

  /** `holder` is the index of what would take the node in. */
  const followPointer = (event: DragEvent, holder: number) => {
    if (!dragged || !moves) return;
    // Else the place around the rows would follow the pointer too.
    event.stopPropagation();
    const into = places[holder]?.node ?? null;
    const from = places.findIndex(({ node }) => node.id === dragged.id);
    const isThere = from >= 0 && parentIndexOf(places, from) === holder;
    const isWithin = isWithinDragged(holder);
    const fits = !isThere && !isWithin && moves.canMove(dragged, into);
    if (fits) event.preventDefault();
    setTarget(fits ? into : undefined);
    openAtRest(isWithin ? undefined : places[holder]?.node);
  };

  const drop = (event: DragEvent) => {
    event.preventDefault();
    event.stopPropagation();
    if (dragged && target !== undefined) moves?.onMove(dragged, target);
    end();
  };

  const rowEvents = (index: number) =>
    moves && {
      draggable: true,
      onDragStart: (event: DragEvent) => {
        event.dataTransfer.effectAllowed = 'move';
        event.dataTransfer.setData('text/plain', places[index]!.node.title);
        setDragged(places[index]!.node);
      },
      onDragEnd: end,
      onDragOver: (event: DragEvent) =>
        followPointer(event, places[index]!.node.children ? index : parentIndexOf(places, index)),
      onDrop: drop,
    };

  return {
    isTarget: (node: Node) => target?.id === node.id,
    isTopTarget: target === null,
    rowEvents,
    /** For the place around the rows. */
    treeEvents: moves && { onDragOver: (event: DragEvent) => followPointer(event, OUTSIDE), onDrop: drop },
  };
}
