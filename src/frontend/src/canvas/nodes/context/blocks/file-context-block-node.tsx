/*
 * Shows a workspace file as a foldable context node. Two hooks work on the node's data, one for
 * the file's status and one for its preview, and the rest is drawn from that data. The body is in
 * one of three states: loading, a problem, or the preview with its path and, where models get less
 * than the whole file, a warning.
 */
import { File, FileBraces, FileSpreadsheet, FileText, type LucideIcon, ScrollText } from 'lucide-react';
import { useAttempts } from '#lib/server/use-attempts.js';
import { Button } from '#lib/ui/button.js';
import { Notice } from '#lib/ui/notice.js';
import { joinFacts } from '#lib/words/join-facts.js';
import { ownValue } from '#shared/values/unknown-values.js';
import { useCanvas } from '../../../controller/canvas-context.js';
import { ONLY_DRAWN } from '../../../history/context-file.js';
import { describeFileSize, fileNameOf } from '../../../history/file-facts.js';
import { useFileStatus } from '../../kit/use-file-status.js';
import type { CanvasNodeProps } from '../../node-component.js';
import { ContextBlock } from './context-block.js';
import { CsvPreviewTable } from './csv-preview-table.js';
import type { FileContextData } from './file-context-data.js';
import { showPages } from './show-pages.js';
import { useFilePreview } from './use-file-preview.js';

/**
 * Keyed by the content type and not by the file ending. A type without an entry gets the plain
 * file icon.
 */
const ICONS: Record<string, LucideIcon> = {
  text: FileText,
  json: FileBraces,
  csv: FileSpreadsheet,
  docx: ScrollText,
};

/** A file of the workspace for the models of every chat that this node leads to. They are given the whole file, or its node says what is missing. */
export function FileContextBlockNode({ id, data, selected }: CanvasNodeProps<FileContextData>) {
  useFileStatus(id, data);
  const isLoading = useFilePreview(id, data);
  const { contentType = '', isCollapsed, filePath, errorMessage, shortfall } = data;
  // An error from an earlier attempt is held back while the file is being read again, so the two
  // messages never stand together.
  const problem = isLoading ? null : errorMessage;
  const fileName = fileNameOf(data);
  const size = describeFileSize(data);
  // Folded, the title is the file name and the note only its size. Open, the title is general, so
  // the name moves into the note.
  return (
    <ContextBlock
      {...{ id, data, selected }}
      icon={ownValue(ICONS, contentType) ?? File}
      title={isCollapsed ? fileName : 'File Context Block'}
      note={isCollapsed ? size : joinFacts(fileName, size)}
    >
      {isLoading && <p className="text-ink-faint">Loading file preview...</p>}
      {problem && <Notice tone="bad">{problem}</Notice>}
      {!isLoading && !problem && (
        <>
          {shortfall && (
            <div className="mb-1.5">
              <Notice tone="warning" action={shortfall === ONLY_DRAWN && <PagesButton nodeId={id} />}>
                {shortfall}
              </Notice>
            </div>
          )}
          <FilePreview data={data} fileName={fileName} />
          <p title={filePath} className="mt-1.5 truncate text-right text-ink-faint text-xs">
            {filePath}
          </p>
        </>
      )}
    </ContextBlock>
  );
}

/**
 * Offered only when the shortfall is exactly the `ONLY_DRAWN` text, so that constant is both the
 * message shown and the switch for this button. It is disabled while an attempt runs, which keeps
 * a second press from starting the drawing twice.
 */
function PagesButton({ nodeId }: { nodeId: string }) {
  const canvas = useCanvas();
  const { attempt, isRunning } = useAttempts();
  return (
    <Button
      size="small"
      className="nodrag"
      disabled={isRunning()}
      onClick={() => attempt('The pages could not be drawn', () => showPages(canvas, nodeId))}
    >
      {isRunning() ? 'Drawing…' : 'Show pages as pictures'}
    </Button>
  );
}

function FilePreview({ data, fileName }: { data: FileContextData; fileName: string }) {
  const { contentType, contentPreview, csvPreview, fileType, fileSize = 0 } = data;
  // A missing or empty preview draws nothing, and the path still stands below it.
  if (!contentPreview) return null;
  // A CSV file without parsed rows falls through to its raw first lines.
  if (contentType === 'csv' && csvPreview) {
    return <CsvPreviewTable {...csvPreview} caption={`Preview of ${fileName}`} />;
  }
  // For an unknown type the stored preview only has to be non-empty; what is shown is built here,
  // such as `[PDF file - 2048 bytes]`.
  return (
    <pre className="nodrag nowheel max-h-100 cursor-text select-text overflow-y-auto whitespace-pre-wrap break-words rounded-md bg-ground p-2 font-mono text-ink-soft text-xs [font-variant-ligatures:none]">
      {contentType === 'unknown' ? `[${fileType} file - ${fileSize} bytes]` : contentPreview}
    </pre>
  );
}
