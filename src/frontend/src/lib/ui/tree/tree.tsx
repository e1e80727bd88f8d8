import { type KeyboardEvent, type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import type { RowAction } from '../list/row-actions.js';
import { RowsFrame } from '../list/rows-frame.js';
import { useRows } from '../list/use-rows.js';
import { NameField, type NameFieldProps } from '../name-field.js';
import { listShownNodes, parentIndexOf, type TreeNode } from './tree-node.js';
import { TreeRow } from './tree-row.js';

type TreeProps<Node extends TreeNode> = {
  label: string;
  nodes: readonly Node[];
  expanded: ReadonlySet<string>;
  onToggle: (node: Node, isExpanded: boolean) => void;
  /** The node that is open, mostly beside the tree. */
  openId?: string | null;
  /** A second node that looks open, such as the folder in which the user is. */
  markedId?: string | null;
  /** Called for what is clicked or chosen with Enter. Nodes with children open or close as well. */
  onOpen: (node: Node) => void;
  /** The buttons and the menu of a node. `rename` puts a field in place of its title. */
  actions?: (node: Node, rename: () => void) => RowAction[];
  /** Where it rejects, the field stays open with the reason. */
  onRename?: (node: Node, name: string) => unknown;
  /** A field for a new node within another, or above all for null. Each new one has an id of its own. */
  newNode?: (NameFieldProps & { id: string; parentId: string | null }) | null;
  /** Stands in place of a tree without nodes. */
  empty: ReactNode;
  className?: string;
};

const NONE: RowAction[] = [];

/**
 * Folders and what is in them, in any number. Right and Left open and close, Enter chooses, and the shortcuts of a
 * node's actions work as keys: F2 for renaming, Delete for deleting. It scrolls by itself, so it needs a height from
 * around it.
 */
export function Tree<Node extends TreeNode>({
  label,
  nodes,
  expanded,
  onToggle,
  openId = null,
  markedId = null,
  onOpen,
  actions,
  onRename,
  newNode = null,
  empty,
  className,
}: TreeProps<Node>) {
  const places = useMemo(() => listShownNodes(nodes, expanded), [nodes, expanded]);
  const keys = useMemo(() => places.map(({ node }) => node.id), [places]);
  const rows = useRows({ keys, openKey: openId, rowHeight: 32 });
  const [renamedId, setRenamedId] = useState<string | null>(null);

  const actionsOf = (node: Node) => actions?.(node, () => setRenamedId(node.id)) ?? NONE;
  const toggle = (node: Node) => onToggle(node, !expanded.has(node.id));
  const choose = (index: number) => {
    const { node } = places[index]!;
    rows.moveTo(index);
    if (node.children) toggle(node);
    rows.expectOpen(index);
    onOpen(node);
  };

  /**
   * The rows that were there when the user named a new one. By them the new row is found, and scrolled to: it may
   * appear far from where it was named.
   */
  const known = useRef<ReadonlySet<string> | null>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the list goes to a new row once
  useEffect(() => {
    const index = known.current ? keys.findIndex((key) => !known.current!.has(key)) : -1;
    if (index < 0) return;
    known.current = null;
    rows.moveTo(index);
  }, [keys]);
  const named = newNode && {
    ...newNode,
    onCommit: (name: string) => {
      known.current = new Set(keys);
      return newNode.onCommit(name);
    },
  };

  if (nodes.length === 0 && !newNode) return empty;

  const onKey = ({ key }: KeyboardEvent, index: number) => {
    const { node } = places[index]!;
    const opens = key === 'ArrowRight';
    if (key === 'Enter' || key === ' ') choose(index);
    else if (!opens && key !== 'ArrowLeft') return false;
    else if (node.children && opens !== expanded.has(node.id)) toggle(node);
    // Right leads from an open node to the first one in it, and Left from a closed node to the one that holds it.
    else if (opens && node.children?.length) rows.moveTo(index + 1);
    else if (!opens) rows.moveTo(Math.max(parentIndexOf(places, index), 0));
    return true;
  };

  const renamingOf = (node: Node): NameFieldProps | null =>
    node.id === renamedId
      ? {
          label: `New name of ${node.title}`,
          start: node.title,
          onCommit: async (name) => {
            if (name !== node.title) await onRename?.(node, name);
            setRenamedId(null);
          },
          onCancel: () => setRenamedId(null),
          cancelsWhenEmpty: true,
        }
      : null;

  return (
    <>
      {named?.parentId === null && (
        <div className="border-line border-b px-2 py-1.5">
          <NameField key={named.id} {...named} list={rows.scroller} />
        </div>
      )}
      <RowsFrame
        rows={rows}
        role="tree"
        label={label}
        actions={(index) => actionsOf(places[index]!.node)}
        onKey={onKey}
        className={className}
      >
        {(index, rowId) => {
          const place = places[index]!;
          const { node } = place;
          return (
            <TreeRow
              id={rowId}
              place={place}
              isExpanded={expanded.has(node.id)}
              isOpen={node.id === openId || node.id === markedId}
              isCursor={index === rows.cursor}
              actions={actionsOf(node)}
              renaming={renamingOf(node)}
              newNode={named?.parentId === node.id ? named : null}
              onOpen={() => choose(index)}
              onToggle={() => toggle(node)}
            />
          );
        }}
      </RowsFrame>
    </>
  );
}
