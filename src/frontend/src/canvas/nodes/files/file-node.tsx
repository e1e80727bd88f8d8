/*
 * Draws a file on the canvas: its name, size and date, whether it is connected, and the tools to
 * preview and edit it. Until a file is chosen, a picker stands in place of the facts and the tools
 * are missing. The hooks are called in each render, with or without a file, and the component
 * draws from the node's data and the editor. An open editor takes the place of the preview.
 */
import { Braces, File, FileText, FileType, Image, type LucideIcon } from 'lucide-react';
import { useCallback } from 'react';
import type { CanvasEdge } from '#shared/graph/graph-records.js';
import { NODE_KIND_THEME } from '../../graph/node-themes.js';
import { describeFileSize, fileNameOf } from '../../history/file-facts.js';
import { useGraphSummary } from '../kit/context/use-graph-summary.js';
import { NodeShell } from '../kit/node-shell.js';
import { RenamableHeader } from '../kit/renamable-header.js';
import { useFileStatus } from '../kit/use-file-status.js';
import type { CanvasNodeProps } from '../node-component.js';
import { AttachmentStatus } from './attachment-status.js';
import { FileActions } from './file-actions.js';
import { describeFileDate, type FileData, hasFile } from './file-data.js';
import { FileEditorBox } from './file-editor-box.js';
import { FilePicker } from './file-picker.js';
import { FilePreview } from './file-preview.js';
import { useFileEditor } from './use-file-editor.js';
import { useFilePreview } from './use-file-preview.js';

/**
 * The first kind found in the file type wins, so the order counts: "text/markdown" already matches
 * "text". A type that matches none gets the plain file icon.
 */
const ICONS: [kind: string, icon: LucideIcon][] = [
  ['text', FileText],
  ['markdown', FileText],
  ['json', Braces],
  ['image', Image],
  ['pdf', FileType],
];

/**
 * Keyed by the node's status, except that an attached file without an outgoing edge is shown as
 * idle.
 */
const STATUS_TEXTS = {
  attached: 'Connected to chat',
  loading: 'Loading...',
  error: 'Error',
  idle: 'Ready to connect',
};

/** A file that the conversations after it know of. */
export function FileNode({ id, data, selected }: CanvasNodeProps<FileData>) {
  // Nodes without a type get an empty text, which matches no kind below and can still be put in
  // lower case.
  const { fileType = '', status, errorMessage, isPreviewMode } = data;
  const fileName = fileNameOf(data);
  const editor = useFileEditor(data);
  // These two are called for their effects alone; nothing they return is used here.
  useFileStatus(id, data);
  useFilePreview(id, data);
  // Any edge that starts at this node counts, whatever it leads to. The callback stays the same
  // function as long as the id does.
  const isJoined = useGraphSummary(
    useCallback((_nodes, edges: CanvasEdge[]) => edges.some(({ source }) => source === id), [id]),
  );
  const icon = ICONS.find(([kind]) => fileType.toLowerCase().includes(kind))?.[1] ?? File;
  return (
    <NodeShell
      {...{ id, data, selected }}
      look={NODE_KIND_THEME.file}
      minWidth={220}
      minHeight={isPreviewMode ? 300 : 140}
    >
      <RenamableHeader {...{ id, data, icon }} title={fileName} />
      <div className="flex min-h-0 flex-auto flex-col gap-2 px-3 py-2.5">
        {hasFile(data) ? (
          <div className="min-w-0 text-xs">
            <p title={data.filePath} className="truncate text-ink-soft">
              {fileName}
            </p>
            <p className="truncate text-ink-faint">
              {describeFileSize(data)} · {describeFileDate(data)}
            </p>
          </div>
        ) : (
          <FilePicker nodeId={id} />
        )}
        <AttachmentStatus
          status={status === 'attached' && !isJoined ? 'idle' : status}
          texts={STATUS_TEXTS}
        />
        {status === 'error' && errorMessage && (
          <p role="alert" className="break-words rounded-md bg-bad/15 px-2 py-1.5 text-bad text-xs">
            {errorMessage}
          </p>
        )}
        {hasFile(data) && <FileActions nodeId={id} data={data} editor={editor} />}
        {editor.text !== null && <FileEditorBox fileName={fileName} editor={editor} />}
        {hasFile(data) && isPreviewMode && status !== 'error' && editor.text === null && (
          <FilePreview data={data} />
        )}
      </div>
    </NodeShell>
  );
}
