/*
 * Shows the path of a written file with buttons that open its text or, for HTML, the rendered page
 * below. Both are closed at first, so the content is not drawn until someone asks for it. The page
 * pane gets an id made from the path and not from the node, so two calls that wrote to the same
 * path hand it the same id.
 */
import { Code, Play } from 'lucide-react';
import { useState } from 'react';
import { NodeButton } from '../../kit/node-button.js';
import { PlainValue } from '../../kit/plain-value.js';
import { isHtmlFile } from '../../preview/html-file.js';
import { PagePane } from '../../preview/page-pane.js';

/** The file that a call has written: its text, and a page as it would look. */
export function WrittenFile({ filePath, content }: { filePath: string; content: string }) {
  // One value in place of two flags, so text and page cannot be open together; null means that
  // neither is.
  const [view, setView] = useState<'code' | 'page' | null>(null);
  // Pressing the button of the open view closes it, and pressing the other one switches over. From
  // "code", a press on "page" gives "page", and a second press gives null.
  const toggle = (next: 'code' | 'page') => setView(view === next ? null : next);
  return (
    <>
      <div className="flex shrink-0 items-center gap-1.5">
        <NodeButton aria-pressed={view === 'code'} onClick={() => toggle('code')}>
          <Code aria-hidden />
          {view === 'code' ? 'Hide Code' : 'View Code'}
        </NodeButton>
        {isHtmlFile(filePath, content) && (
          <NodeButton
            aria-pressed={view === 'page'}
            title="Render this file (sandboxed, no network)"
            onClick={() => toggle('page')}
          >
            <Play aria-hidden />
            {view === 'page' ? 'Hide Render' : 'Render'}
          </NodeButton>
        )}
        <span title={filePath} className="min-w-0 truncate text-ink-faint text-xs">
          {filePath}
        </span>
      </div>
      {view === 'code' && (
        <PlainValue
          value={content}
          className="max-h-120 min-h-25 flex-auto group-data-sized/node:max-h-none group-data-sized/node:basis-0"
        />
      )}
      {view === 'page' && (
        <PagePane
          html={content}
          nodeId={`toolfile:${filePath}`}
          title={`${filePath} preview`}
          className="h-80 min-h-40 rounded-md"
        />
      )}
    </>
  );
}
