/*
 * Shows one source file in one of three bodies: a rendered page, a text field, or highlighted
 * read-only text. Name, language and body are derived from the node's data on each render, and
 * only the wish to see the page is local state. Renaming and typing write back through the canvas,
 * and the changed data then decides anew what is drawn.
 */
import { Code, FileCode, Play } from 'lucide-react';
import { useState } from 'react';
import { Badge } from '#lib/ui/badge.js';
import type { NodeData } from '#shared/graph/graph-records.js';
import { textOf } from '#shared/values/unknown-values.js';
import { useCanvas } from '../../controller/canvas-context.js';
import { NODE_KIND_THEME } from '../../graph/node-themes.js';
import { CopyButton } from '../kit/copy-button.js';
import { StatusBadge } from '../kit/marks/status-badge.js';
import { CODE_FILE_STATUS_STYLES } from '../kit/marks/work-status.js';
import { NodeHeader } from '../kit/node-header.js';
import { NodeIconButton } from '../kit/node-icon-button.js';
import { NodeShell } from '../kit/node-shell.js';
import type { CanvasNodeProps } from '../node-component.js';
import { isHtmlDocument } from '../preview/html-file.js';
import { PagePane } from '../preview/page-pane.js';
import { CodePane } from './code-pane.js';
import { detectCodeLanguage } from './detect-code-language.js';
import { SourceText } from './source-text.js';
import { useMovedCode } from './use-moved-code.js';
import { WritableSource } from './writable-source.js';

type CodeFileData = NodeData & {
  filePath?: string;
  /** Found out from the path when it is missing or "auto". */
  language?: string;
  content?: string;
  version?: number;
};

/** A source file that a model or the user has written; a page can be seen as it would look. */
export function CodeFileNode({ id, data, selected }: CanvasNodeProps<CodeFileData>) {
  // `status` and `createdBy` may be missing, and a missing `createdBy` counts as not written by
  // the user.
  const { version, status, createdBy } = data;
  const filePath = textOf(data.filePath);
  const content = textOf(data.content);
  const canvas = useCanvas();
  useMovedCode(id, data);
  const [wantsPage, setWantsPage] = useState(false);
  // Both kinds of slash divide a path, so `src\sun.ts` gives `sun.ts`. An empty path, or one that
  // ends in a slash, leaves an empty last part and becomes `untitled`.
  const fileName = filePath.split(/[/\\]/).at(-1) || 'untitled';
  const language = detectCodeLanguage(data.language, filePath);
  const isPage = isHtmlDocument(language, content);
  // The wish alone is not enough: when the content stops being HTML, the source comes back even
  // though `wantsPage` is still true.
  const showsPage = isPage && wantsPage;
  // An empty file waits for somebody to fill it.
  const isWritable = createdBy === 'user' || !content;
  // A blank name is ignored. The language goes back to `auto` because a stored one would win over
  // the new ending: `src/untitled.ts` renamed to `src/sun.py` would otherwise stay `typescript`.
  const rename = (path: string) =>
    path.trim() && canvas.updateNodeData(id, { filePath: path.trim(), language: 'auto' });
  return (
    <NodeShell {...{ id, data, selected }} look={NODE_KIND_THEME.code} minWidth={400} minHeight={250}>
      <NodeHeader
        icon={FileCode}
        title={fileName}
        editedTitle={filePath}
        onRename={isWritable ? rename : undefined}
        isBypassed={data.bypassed}
      >
        <Badge>{language}</Badge>
        {version !== undefined && <span>v{version}</span>}
        <StatusBadge styles={CODE_FILE_STATUS_STYLES} status={status} />
        {isPage && (
          <NodeIconButton
            icon={showsPage ? Code : Play}
            label={showsPage ? 'View source' : 'Render preview (sandboxed, no network)'}
            onClick={() => setWantsPage(!wantsPage)}
          />
        )}
        <CopyButton label="Copy to clipboard" text={content} />
      </NodeHeader>
      {showsPage ? (
        <PagePane html={content} nodeId={id} title={`${fileName} preview`} className="min-h-50" />
      ) : isWritable ? (
        <WritableSource {...{ id, content }} label={`${fileName} source`} />
      ) : (
        <CodePane label={`${fileName} source`}>
          <SourceText text={content} language={language} />
        </CodePane>
      )}
      {(createdBy || filePath) && (
        <footer className="flex shrink-0 gap-2 border-line border-t px-3 py-1 text-ink-faint text-xs">
          <span title={filePath} className="min-w-0 flex-1 truncate">
            {filePath}
          </span>
          {createdBy && <span className="shrink-0">by {createdBy}</span>}
        </footer>
      )}
    </NodeShell>
  );
}
