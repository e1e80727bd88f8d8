import { Paperclip, X } from 'lucide-react';
import { IconButton } from '#lib/ui/button.js';
import type { CanvasEdge, CanvasNode } from '#shared/graph/graph-records.js';
import { textOf } from '#shared/values/unknown-values.js';
import { useCanvas } from '../../canvas/controller/canvas-context.js';
import { fileNameOf } from '../../canvas/history/file-facts.js';
import { useFilePreview } from '../../canvas/nodes/context/blocks/use-file-preview.js';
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
    <ul aria-label="Attached files" className="flex flex-wrap items-start gap-2">
      {files.map((file) => (
        <AttachedFile key={file.id} file={file} onRemove={() => canvas.removeNodes([file.id])} />
      ))}
    </ul>
  );
}

type AttachedFileProps = { file: CanvasNode; onRemove: () => void };

function AttachedFile({ file: { id, type, data }, onRemove }: AttachedFileProps) {
  const name = fileNameOf(data);
  // Also tells what models are not given of it.
  useFilePreview(id, type === 'fileContextBlock' ? data : {});
  const shortfall = textOf(data.shortfall);
  return (
    <li className="flex max-w-64 flex-col rounded-md border border-line-strong bg-raised pl-2 text-sm">
      <span className="flex items-center gap-1.5">
        <Paperclip aria-hidden className="size-3.5 shrink-0 text-ink-faint" />
        <span className="min-w-0 flex-1 truncate">{name}</span>
        <IconButton label={`Remove ${name}`} size="small" onClick={onRemove}>
          <X />
        </IconButton>
      </span>
      {shortfall && <span className="pr-2 pb-1.5 text-sun text-xs">{shortfall}</span>}
    </li>
  );
}
