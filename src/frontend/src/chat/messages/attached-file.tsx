import { Paperclip } from 'lucide-react';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { fileNameOf } from '../../canvas/history/file-facts.js';
import { type ImageNodeData, isMeasured } from '../../canvas/nodes/images/image-data.js';
import { ImagePreview } from '../../canvas/nodes/images/image-preview.js';

/** A picture or another file that belongs to a message. */
export function AttachedFile({ file: { id, type, data } }: { file: CanvasNode }) {
  if (type === 'imageContext') {
    return (
      <div className="max-w-60 overflow-hidden rounded-lg border border-line">
        <ImagePreview id={id} data={data} />
      </div>
    );
  }
  return (
    <p
      title={fileNameOf(data)}
      className="flex max-w-64 items-center gap-1.5 rounded-md border border-line px-2 py-1 text-ink-soft text-xs"
    >
      <Paperclip role="img" aria-label="Attached file" className="size-3.5 shrink-0 text-ink-faint" />
      <span className="min-w-0 truncate">{fileNameOf(data)}</span>
    </p>
  );
}

/** Of the pictures among them, as in "40x30"; empty for one that was never measured. */
export function sizesOf(files: CanvasNode[]): string[] {
  return files
    .filter(({ type }) => type === 'imageContext')
    .map(({ data }: { data: ImageNodeData }) =>
      isMeasured(data) ? `${data.dimensions!.width}x${data.dimensions!.height}` : '',
    );
}
