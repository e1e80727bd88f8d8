import { Paperclip, X } from 'lucide-react';
import { IconButton } from '#lib/ui/button.js';
import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import { useCanvas } from '../../canvas/controller/canvas-context.js';
import { fileNameOf } from '../../canvas/history/file-facts.js';
import { groupFiles } from '../group-files.js';

type AttachedFilesProps = {
  input: CanvasNode | null;
  graph: { nodes: CanvasNode[]; edges: CanvasEdge[] };
};

/** What goes along with the message that is being written. */
export function AttachedFiles({ input, graph }: AttachedFilesProps) {
  const canvas = useCanvas();
  const files = groupFiles(graph).get(input?.id ?? '') ?? [];
  if (files.length === 0) return null;
  return (
    <ul aria-label="Attached files" className="flex flex-wrap gap-2">
      {files.map(({ id, data }) => (
        <li
          key={id}
          className="flex max-w-64 items-center gap-1.5 rounded-md border border-line-strong bg-raised pl-2 text-sm"
        >
          <Paperclip aria-hidden className="size-3.5 shrink-0 text-ink-faint" />
          <span className="min-w-0 truncate">{fileNameOf(data)}</span>
          <IconButton
            label={`Remove ${fileNameOf(data)}`}
            size="small"
            onClick={() => canvas.removeNodes([id])}
          >
            <X />
          </IconButton>
        </li>
      ))}
    </ul>
  );
}
