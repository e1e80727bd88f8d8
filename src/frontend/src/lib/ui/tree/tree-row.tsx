/*
 * Draws one row of a tree: lines for its depth, an arrow, the title or the field that renames it,
 * and its actions, with the field for a new child below. It holds no state: `Tree` tells it what
 * is open, expanded or under the cursor, and clicks go back through callbacks. Focus and keys
 * belong to the tree around it, not to the row.
 */
import { ChevronRight } from 'lucide-react';
import type { ReactNode } from 'react';
import { classNames } from '../class-names.js';
import { FewRowActions, type RowAction } from '../list/row-actions.js';
import { rowActionsLook, rowLook } from '../list/row-look.js';
import { NameField, type NameFieldProps } from '../name-field.js';
import type { TreeNode, TreePlace } from './tree-node.js';

type TreeRowProps = {
  /**
   * Must be unique in the document, as the title's element derives its own id from it and the row
   * is labelled by that.
   */
  id: string;
  place: TreePlace<TreeNode>;
  isExpanded: boolean;
  /**
   * Open is what the user chose, announced as selected. The cursor is where the keys act, which
   * may be another row.
   */
  isOpen: boolean;
  isCursor: boolean;
  actions: RowAction[];
  /** In place of the title while the node is renamed. */
  renaming: NameFieldProps | null;
  /** The field for a new node within this one. */
  newNode: (NameFieldProps & { id: string }) | null;
  onOpen: () => void;
  onToggle: () => void;
};

export function TreeRow({
  id,
  place: { node, level, position, siblings },
  isExpanded,
  isOpen,
  isCursor,
  actions,
  renaming,
  newNode,
  onOpen,
  onToggle,
}: TreeRowProps) {
  // An empty array counts as well, so an empty folder has an arrow. For a leaf `aria-expanded` is
  // left out, as false would announce it as something that can open.
  const isBranch = node.children !== undefined;
  return (
    // biome-ignore lint/a11y/useFocusableInteractive: the tree has the focus
    <div
      id={id}
      role="treeitem"
      aria-labelledby={`${id}-title`}
      aria-level={level}
      aria-posinset={position}
      aria-setsize={siblings}
      aria-expanded={isBranch ? isExpanded : undefined}
      aria-selected={isOpen}
    >
      {/* biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: the tree has the keys */}
      <div
        onClick={renaming ? undefined : onOpen}
        className={classNames(rowLook({ isOpen, isCursor }), 'min-h-8 items-center pr-2')}
      >
        <Indent level={level} />
        {isBranch ? (
          // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: the tree has the keys
          <span
            onClick={(event) => {
              // The arrow lies within the area that calls `onOpen`. Without this, a click on it
              // would also choose the node, when it should only open or close it.
              event.stopPropagation();
              onToggle();
            }}
            className="flex size-6 shrink-0 items-center justify-center text-ink-faint hover:text-ink"
          >
            <ChevronRight
              aria-hidden
              className={classNames('size-4 transition-transform', isExpanded && 'rotate-90')}
            />
          </span>
        ) : (
          <span className="w-6 shrink-0" />
        )}
        {renaming ? <NameField {...renaming} icon={node.icon} /> : <TreeTitle id={id} node={node} />}
        {!renaming && actions.length > 0 && (
          <div className={rowActionsLook(isCursor)}>
            <FewRowActions actions={actions} isReachable={isCursor} />
          </div>
        )}
      </div>
      {newNode && (
        <div className="flex items-start py-0.5 pr-2">
          <Indent level={level + 1} />
          <span className="w-6 shrink-0" />
          <NameField key={newNode.id} {...newNode} />
        </div>
      )}
    </div>
  );
}

/**
 * The title is cut off when space is short, so its full text is also given as a tooltip. `meta` is
 * compared with undefined, so that a count of 0 still shows.
 */
function TreeTitle({ id, node: { icon, title, meta } }: { id: string; node: TreeNode }): ReactNode {
  return (
    <>
      {icon && <span className="mr-2 shrink-0 text-ink-faint [&_svg]:size-4">{icon}</span>}
      <span id={`${id}-title`} title={title} className="min-w-0 flex-1 truncate text-sm">
        {title}
      </span>
      {meta !== undefined && (
        <span className="shrink-0 pl-2 text-ink-faint text-xs tabular-nums">{meta}</span>
      )}
    </>
  );
}

/** Lines lead the eye from each node to what holds it. */
function Indent({ level }: { level: number }) {
  // One line for each level above the node: none at level 1, two at level 3. The field for a new
  // child passes one level more, which aligns it with the children.
  return Array.from({ length: level - 1 }, (_, index) => (
    <span
      // biome-ignore lint/suspicious/noArrayIndexKey: a line is its place
      key={index}
      className="ml-3 w-1 shrink-0 self-stretch border-line border-l"
    />
  ));
}
