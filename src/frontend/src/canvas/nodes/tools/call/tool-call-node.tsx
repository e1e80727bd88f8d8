/*
 * Draws the node of a single tool call. Below the header stands a one-line summary when closed, or
 * the formatted or raw view when open, then the details of an error and the status. The status is
 * put into one form first, and the colours, the streaming look and the footer all follow from it.
 * Whether the node is open and which view it shows is kept here and not in the node's data, so it
 * starts anew when the node is mounted again.
 */
import { ChevronDown, ChevronRight, Wrench } from 'lucide-react';
import { useState } from 'react';
import { NODE_KIND_THEME } from '../../../graph/node-themes.js';
import { toText } from '../../../graph/to-text.js';
import { NodeButton } from '../../kit/node-button.js';
import { NodeHeader } from '../../kit/node-header.js';
import { NodeShell } from '../../kit/node-shell.js';
import type { CanvasNodeProps } from '../../node-component.js';
import { summarizeToolResult } from '../result/summarize-tool-result.js';
import type { ToolCallData } from '../tool-call-data.js';
import { toneOfStatus } from '../tool-status.js';
import { ViewSwitch } from '../view-switch.js';
import { FormattedCall } from './formatted-call.js';
import { RawCall } from './raw-call.js';

/** A longer result starts closed. */
const LONGEST_OPEN_RESULT = 400;
/** In the colour of `text-bad`, which the shell needs as a number. */
const FAILED_LOOK = { accent: '#f87171' };
/** After these nothing more will come. */
const FINAL_STATUSES = ['success', 'error', 'unknown'];

/** One call of a tool: what it was given, and what came of it. */
export function ToolCallNode({ id, data, selected }: CanvasNodeProps<ToolCallData>) {
  // Measured at the first render only. A result that arrives or grows later neither closes the
  // node nor undoes what the user has chosen; a call still without a result starts open.
  const [isExpanded, setIsExpanded] = useState(() => measure(data.toolResult) <= LONGEST_OPEN_RESULT);
  // Held here and not in the views, which are unmounted on closing, so opening the node again
  // shows the view chosen last.
  const [view, setView] = useState<'formatted' | 'raw'>('formatted');
  // What a tool that makes images reports in place of "success".
  const status = data.status === 'complete' ? 'success' : data.status;
  // A copy, so the node's data keeps its own word while the views below get the adjusted one. A
  // missing status stays missing: the node then looks as if it is streaming and has no footer.
  const call = { ...data, status };
  // Decides the red look, the tint of the header and the box for the error. Details stored beside
  // another status are not shown.
  const hasFailed = status === 'error';
  const Chevron = isExpanded ? ChevronDown : ChevronRight;
  return (
    <NodeShell
      {...{ id, data, selected }}
      look={hasFailed ? FAILED_LOOK : NODE_KIND_THEME.tool}
      minWidth={400}
      minHeight={150}
      isStreaming={!FINAL_STATUSES.includes(status ?? '')}
    >
      <div className={hasFailed ? 'bg-bad/15' : undefined}>
        <NodeHeader icon={Wrench} title={data.label || 'Tool'} isBypassed={data.bypassed}>
          <span
            title={data.toolName}
            className="min-w-0 max-w-25 grow-100 basis-0 truncate text-right italic"
          >
            {data.toolName}
          </span>
          {isExpanded && (
            <ViewSwitch label="View" views={['formatted', 'raw']} current={view} onChange={setView} />
          )}
          <NodeButton
            look="quiet"
            className="px-1!"
            title={isExpanded ? 'Collapse' : 'Expand'}
            aria-label={isExpanded ? 'Collapse' : 'Expand'}
            aria-expanded={isExpanded}
            onClick={() => setIsExpanded(!isExpanded)}
          >
            <Chevron aria-hidden />
          </NodeButton>
        </NodeHeader>
      </div>
      {!isExpanded && (
        <p className="flex min-w-0 flex-auto items-center gap-2 px-3 py-2 text-ink-soft text-sm">
          <span aria-hidden className={`size-2 shrink-0 rounded-full bg-current ${toneOfStatus(status)}`} />
          <span className="w-0 flex-1 truncate">{summarizeToolResult(data.toolResult)}</span>
        </p>
      )}
      {isExpanded && (view === 'formatted' ? <FormattedCall call={call} /> : <RawCall call={call} />)}
      {hasFailed && Boolean(data.errorDetails) && (
        <p className="shrink-0 whitespace-pre-wrap break-words bg-bad/15 px-3 py-2 text-bad text-xs">
          <strong>Error:</strong> {toText(data.errorDetails)}
        </p>
      )}
      {status && (
        <footer className={`shrink-0 border-line border-t px-3 py-1 text-xs ${toneOfStatus(status)}`}>
          Status: {status}
        </footer>
      )}
    </NodeShell>
  );
}

/**
 * Counts characters, of a string as it is and of other values as JSON. A string of 400 starts open
 * and one of 401 closed. JSON.stringify gives undefined for undefined, which the fallback turns
 * into a length of 0.
 */
function measure(result: unknown): number {
  return (typeof result === 'string' ? result : (JSON.stringify(result) ?? '')).length;
}
