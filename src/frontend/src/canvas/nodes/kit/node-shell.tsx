import { NodeResizer, useNodesStore } from '@xyflow/react';
import { Lock } from 'lucide-react';
import { type CSSProperties, type PointerEvent, type ReactNode, useMemo } from 'react';
import { classNames } from '#lib/ui/class-names.js';
import { useCanvas } from '../../controller/canvas-context.js';
import { keepSize } from '../../surface/keep-places.js';
import type { CanvasNodeProps } from '../node-component.js';
import { NodeHandle } from './node-handle.js';
import { readableOn } from './readable-on.js';
import './node-shell.css';

type NodeShellProps = Pick<CanvasNodeProps, 'id' | 'data' | 'selected'> & {
  look: { accent: string; accentMuted?: string };
  minWidth: number;
  minHeight: number;
  /** Messages and answers form a column, also where nobody gave them a width. */
  isTalk?: boolean;
  /** Marks the way out while something is still on its way. */
  isStreaming?: boolean;
  /** False where nothing can come after the node. */
  hasExit?: boolean;
  children: ReactNode;
};

/**
 * What all nodes have around them: stripe, ring, lock, resize frame and the points where edges meet them. What a node gets
 * arrives at its left, what it gives leaves at its right.
 */
export function NodeShell({
  id,
  data,
  selected,
  look: { accent, accentMuted = accent },
  minWidth,
  minHeight,
  isTalk,
  isStreaming,
  hasExit = true,
  children,
}: NodeShellProps) {
  const canvas = useCanvas();
  const resizing = useMemo(() => keepSize(canvas, id), [canvas, id]);
  const isSized = useOwnSize(id, 'height');
  const hasWidth = useOwnSize(id, 'width');
  const colours = {
    '--node-hue': accent,
    '--node-fill': accentMuted,
    '--node-on-fill': readableOn(accentMuted),
  } as CSSProperties;
  return (
    <section
      {...(data.isLocked && KEEP_POINTER)}
      data-sized={isSized || undefined}
      data-locked={Boolean(data.isLocked)}
      data-bypassed={data.bypassed || undefined}
      className={classNames(
        // The canvas selects and moves nodes with Enter and the arrows, but not while something within has the focus.
        'nokey node-shell group/node relative flex flex-col rounded-lg pt-[3px] text-start',
        isSized && 'h-full min-h-fit',
        !hasWidth && (isTalk ? 'w-160' : 'max-w-130'),
        selected && 'node-shell-selected',
        data.isLocked ? 'nodrag nopan cursor-text select-text' : 'cursor-grab select-none',
      )}
      style={{ ...colours, minWidth, minHeight: isSized ? undefined : minHeight }}
    >
      <NodeResizer
        // A folded node would keep its height when it opens.
        isVisible={selected && !data.isCollapsed}
        color={accent}
        minWidth={minWidth}
        minHeight={minHeight}
        {...resizing}
      />
      <NodeHandle type="target" />
      {data.isLocked && (
        <span
          title="Locked"
          className="absolute -top-2 -right-2 z-10 grid size-5 place-items-center rounded-full bg-(--node-fill) text-(--node-on-fill)"
        >
          <Lock role="img" aria-label="Locked" className="size-3" />
        </span>
      )}
      {children}
      {hasExit && <NodeHandle type="source" className={isStreaming ? 'handle-streaming' : undefined} />}
    </section>
  );
}

/** Whether somebody gave the node this size, so that its content has to follow it. */
function useOwnSize(nodeId: string, side: 'width' | 'height'): boolean {
  return useNodesStore(({ nodeLookup }) => {
    const node = nodeLookup.get(nodeId);
    return (node?.[side] ?? node?.style?.[side]) !== undefined;
  });
}

function keep(event: PointerEvent): void {
  event.stopPropagation();
}

/** In a locked node the pointer selects text; the canvas must not take it for a drag. */
const KEEP_POINTER = { onPointerDown: keep, onPointerMove: keep, onPointerUp: keep };
