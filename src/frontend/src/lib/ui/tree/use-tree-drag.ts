import { type DragEvent, useEffect, useRef, useState } from 'react';
import { parentIndexOf, type TreeNode, type TreePlace } from './tree-node.js';

export type TreeMoves<Node> = {
  /** Whether a node may go there; null stands for the outermost level. */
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

/** Nodes that are dragged into others. A drop beside others that hold nothing themselves goes to where those are. */
export function useTreeDrag<Node extends TreeNode>({ places, moves, onExpand }: TreeDragOptions<Node>) {
  const [dragged, setDragged] = useState<Node | null>(null);
  /** Undefined while the pointer is over no fitting place. */
  const [target, setTarget] = useState<Node | null | undefined>(undefined);
  const opening = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(opening.current), []);

  const end = () => {
    clearTimeout(opening.current);
    setDragged(null);
    setTarget(undefined);
  };

  const followPointer = (event: DragEvent, index: number | null) => {
    if (!dragged || !moves) return;
    event.stopPropagation();
    const holder = index === null || places[index]!.node.children ? index : parentIndexOf(places, index);
    const into = holder === null || holder < 0 ? null : places[holder]!.node;
    const fits = into?.id !== dragged.id && moves.canMove(dragged, into);
    if (fits) event.preventDefault();
    const next = fits ? into : undefined;
    if (next === target) return;
    setTarget(next);
    clearTimeout(opening.current);
    if (into) opening.current = setTimeout(onExpand, OPEN_AFTER_MS, into);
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
      onDragOver: (event: DragEvent) => followPointer(event, index),
      onDrop: drop,
    };

  return {
    isTarget: (node: Node) => target?.id === node.id,
    isTopTarget: target === null,
    rowEvents,
    /** For the place around the rows. */
    treeEvents: moves && { onDragOver: (event: DragEvent) => followPointer(event, null), onDrop: drop },
  };
}
