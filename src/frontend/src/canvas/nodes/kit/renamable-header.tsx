import { type LucideIcon, TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import type { NodeData } from '#shared/graph/graph-records.js';
import { useCanvas } from '../../controller/canvas-context.js';
import { NodeTitle } from './node-title.js';

type RenamableHeaderProps = {
  id: string;
  data: NodeData;
  icon: LucideIcon;
  /** Stands for a label that is missing. */
  title: string;
  /** What a new label begins with, when that is not the title. */
  kind?: string;
  children?: ReactNode;
};

/** The top line of a node that the user can name. */
export function RenamableHeader({
  id,
  data,
  icon: Icon,
  title,
  kind = title,
  children,
}: RenamableHeaderProps) {
  const canvas = useCanvas();
  return (
    <header className="flex h-9 shrink-0 items-center gap-2 border-line border-b px-3">
      <Icon aria-hidden className="size-4 shrink-0 text-(--node-hue)" />
      <NodeTitle
        title={data.label || title}
        editedTitle={data.label || kind}
        onRename={(label) => canvas.updateNodeData(id, { label })}
      />
      {data.bypassed && (
        <span className="flex shrink-0 items-center gap-1 font-semibold text-grok text-xs tracking-wide">
          <TriangleAlert aria-hidden className="size-3.5" />
          BYPASSED
        </span>
      )}
      {children}
    </header>
  );
}
