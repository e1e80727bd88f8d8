/*
 * Draws the canvas node of a workspace image: a header, the preview, and a footer with file name,
 * size, date and status. The node's data is the shared state: the preview's hook writes status and
 * dimensions to it through the canvas, and the footer shows the status on the next render.
 */
import { Image } from 'lucide-react';
import { NODE_KIND_THEME } from '../../graph/node-themes.js';
import { fileNameOf } from '../../history/file-facts.js';
import { AttachmentStatus } from '../files/attachment-status.js';
import { describeFileDate } from '../files/file-data.js';
import { formatFileSize } from '../kit/marks/amounts.js';
import { NodeShell } from '../kit/node-shell.js';
import { RenamableHeader } from '../kit/renamable-header.js';
import { useFileStatus } from '../kit/use-file-status.js';
import type { CanvasNodeProps } from '../node-component.js';
import { HoverActions } from './hover-actions.js';
import type { ImageNodeData } from './image-data.js';
import { ImagePreview } from './image-preview.js';

const STATUS_TEXTS = {
  attached: 'Available for context',
  loading: 'Loading...',
  error: 'Error',
  idle: 'Ready',
};

/** An image that models see when the user writes from a node after it. */
export function ImageContextNode({ id, data, selected }: CanvasNodeProps<ImageNodeData>) {
  const { label, fileSize = 0, filePath, projectId, fileTime, status } = data;
  useFileStatus(id, data);
  const fileName = fileNameOf(data);
  // An empty label counts as none, so the file name steps in.
  const title = label || fileName;
  // The key on the preview matters: `useNodeImage` picks its source once, when it mounts. A file
  // written again under the same path changes `fileTime`, which mounts a new preview with a new
  // address; without the key the old picture or the old failure would stay. The actions need both
  // path and project, so an image that the graph merely carries gets none.
  return (
    <NodeShell {...{ id, data, selected }} look={NODE_KIND_THEME.file} minWidth={280} minHeight={200}>
      <RenamableHeader {...{ id, data }} icon={Image} title={fileName} />
      <ImagePreview key={`${projectId}/${filePath}/${fileTime}`} id={id} data={data} />
      <div className="flex shrink-0 items-end gap-2 px-3 py-2 text-xs">
        <div className="min-w-0 flex-1">
          <p title={filePath} className="truncate text-ink-soft">
            {fileName}
          </p>
          <p className="truncate text-ink-faint">
            {formatFileSize(fileSize)} · {describeFileDate(data)}
          </p>
          <AttachmentStatus status={status} texts={STATUS_TEXTS} />
        </div>
        {filePath && projectId && <HoverActions image={{ filePath, projectId, fileName, title }} />}
      </div>
    </NodeShell>
  );
}
