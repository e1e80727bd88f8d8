/*
 * Wraps a piece of context in a node whose header button folds it. Whether it is folded lives in
 * the node's data and not in local state, so `toggle` writes to the canvas and the block is
 * redrawn from what was written. The children are not rendered while folded, so any state inside
 * them is lost, and `onCollapse` is the caller's chance to act before that.
 */
import { ChevronDown, ChevronRight, type LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { useCanvas } from '../../../controller/canvas-context.js';
import { NODE_KIND_THEME } from '../../../graph/node-themes.js';
import { NodeBody } from '../../kit/node-body.js';
import { NodeColumn } from '../../kit/node-column.js';
import { NodeHeader } from '../../kit/node-header.js';
import { NodeIconButton } from '../../kit/node-icon-button.js';
import { NodeShell } from '../../kit/node-shell.js';
import { withoutHeight } from '../../kit/prompt/use-reset-height-on-send.js';
import type { CanvasNodeProps } from '../../node-component.js';

type ContextBlockProps = Pick<CanvasNodeProps, 'id' | 'data' | 'selected'> & {
  icon: LucideIcon;
  title: string;
  /** Stands at the right of the title. */
  note?: string;
  /** Called as the block closes. */
  onCollapse?: () => void;
  children: ReactNode;
};

/** A piece of context that can be folded to its title. */
export function ContextBlock({
  id,
  data,
  selected,
  icon,
  title,
  note,
  onCollapse,
  children,
}: ContextBlockProps) {
  const canvas = useCanvas();
  // Only a stored `true` folds the block, so a node without the field starts open.
  const isCollapsed = data.isCollapsed === true;

  // Folding does three things and opening only the last: the caller is told, the node's fixed
  // height is dropped, and the flag is flipped. Without dropping the height, a folded block would
  // keep the size of its open body.
  function toggle(): void {
    if (!isCollapsed) {
      onCollapse?.();
      // The height was made for what is folded away now.
      canvas.setNodes((nodes) => nodes.map((node) => (node.id === id ? withoutHeight(node) : node)));
    }
    canvas.updateNodeData(id, { isCollapsed: !isCollapsed });
  }

  return (
    <NodeShell {...{ id, data, selected }} look={NODE_KIND_THEME.file} minWidth={160} minHeight={40}>
      <NodeColumn>
        <NodeHeader icon={icon} title={title} isBypassed={data.bypassed}>
          {note && (
            <span title={note} className="min-w-0 shrink-4 truncate">
              {note}
            </span>
          )}
          <NodeIconButton
            icon={isCollapsed ? ChevronRight : ChevronDown}
            label={isCollapsed ? 'Expand block' : 'Collapse block'}
            aria-expanded={!isCollapsed}
            onClick={toggle}
          />
        </NodeHeader>
        {!isCollapsed && <NodeBody>{children}</NodeBody>}
      </NodeColumn>
    </NodeShell>
  );
}
