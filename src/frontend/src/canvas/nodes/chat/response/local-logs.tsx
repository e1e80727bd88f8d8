import { useState } from 'react';
import { copyText } from '#lib/window/copy-text.js';
import { NodeButton } from '../../kit/node-button.js';
import type { ChatResponseData } from '../../kit/node-data.js';
import { filterLocalLogs } from './local-stream-text.js';

const COPIED_SHOWN_MS = 600;

/** The raw records of a local model's stream, for those who want to know how an answer came about. */
export function LocalLogs({ data: { content = '', logs } }: { data: ChatResponseData }) {
  const [isOpen, setIsOpen] = useState(false);
  const [copyLabel, setCopyLabel] = useState('Copy Logs');
  const shownLogs = isOpen && logs ? filterLocalLogs(logs) || content : '';

  async function copy(): Promise<void> {
    setCopyLabel((await copyText(shownLogs)) ? 'Copied' : 'Copy failed');
    setTimeout(() => setCopyLabel('Copy Logs'), COPIED_SHOWN_MS);
  }

  return (
    <footer className="shrink-0 border-line border-t px-3 py-1 text-ink-faint text-xs">
      <div className="flex min-h-7 items-center gap-1">
        <span className="flex-1">Local model response</span>
        {isOpen && logs && (
          <NodeButton look="quiet" onClick={() => void copy()}>
            {copyLabel}
          </NodeButton>
        )}
        {logs && (
          <NodeButton look="quiet" aria-expanded={isOpen} onClick={() => setIsOpen(!isOpen)}>
            {isOpen ? 'Hide Logs' : 'Show Logs'}
          </NodeButton>
        )}
      </div>
      {shownLogs && (
        <pre className="nodrag nowheel mb-2 max-h-50 cursor-text select-text overflow-y-auto whitespace-pre-wrap break-all rounded-md bg-ground p-2 font-mono text-ink-soft">
          {shownLogs}
        </pre>
      )}
    </footer>
  );
}
