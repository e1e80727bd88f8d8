/*
 * Shows a command with its output, which grows as the node's data is updated from outside. The
 * status decides most of the picture: a running command gets a ticking clock and a pulsing badge,
 * a finished one its exit code. Each change of the output scrolls the pane to its end, and a
 * separate small component owns the clock's timer.
 */
import { Terminal } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { formatClock } from '#lib/words/format-times.js';
import type { NodeData } from '#shared/graph/graph-records.js';
import { NODE_KIND_THEME } from '../../graph/node-themes.js';
import { CopyButton } from '../kit/copy-button.js';
import { formatElapsed } from '../kit/marks/amounts.js';
import { StatusBadge } from '../kit/marks/status-badge.js';
import { SHELL_STATUS_STYLES } from '../kit/marks/work-status.js';
import { NodeHeader } from '../kit/node-header.js';
import { NodeShell } from '../kit/node-shell.js';
import type { CanvasNodeProps } from '../node-component.js';
import { CodePane } from './code-pane.js';

/**
 * Every field may be missing, as a node can be drawn before its command has printed or ended.
 */
type ShellOutputData = NodeData & {
  command?: string;
  /** Everything that the command has printed so far. */
  output?: string;
  exitCode?: number;
  startedAt?: string;
  completedAt?: string;
  workingDirectory?: string;
};

/** A command that an agent runs elsewhere, and what it prints. */
export function ShellOutputNode({ id, data, selected }: CanvasNodeProps<ShellOutputData>) {
  const { command, output = '', exitCode, status, startedAt, completedAt, workingDirectory } = data;
  // Anything but the two final states counts as running, a missing status included.
  const isRunning = status !== 'completed' && status !== 'failed';
  const pane = useRef<HTMLElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the newest lines are what counts
  useEffect(() => {
    // Effects run after the new text is in the page, so `scrollHeight` already includes it. A
    // reader who has scrolled up is brought back down by the next output.
    pane.current?.scrollTo({ top: pane.current.scrollHeight });
  }, [output]);
  return (
    <NodeShell
      {...{ id, data, selected }}
      look={NODE_KIND_THEME.shell}
      minWidth={400}
      minHeight={200}
      isStreaming={isRunning}
    >
      <NodeHeader icon={Terminal} title={`$ ${command || '...'}`} isBypassed={data.bypassed}>
        {isRunning && startedAt && <Elapsed startedAt={startedAt} />}
        {!isRunning && typeof exitCode === 'number' && (
          <span className={exitCode === 0 ? 'text-good' : 'text-bad'}>exit {exitCode}</span>
        )}
        <span className={isRunning ? 'animate-pulse' : undefined}>
          <StatusBadge styles={SHELL_STATUS_STYLES} status={status} />
        </span>
        <CopyButton label="Copy output" text={output} />
      </NodeHeader>
      <CodePane ref={pane} label="Output">
        {output || (isRunning && 'Waiting for output...')}
      </CodePane>
      {(workingDirectory || completedAt || data.createdBy) && (
        <footer className="flex shrink-0 gap-3 border-line border-t px-3 py-1 text-ink-faint text-xs">
          <span title={workingDirectory} className="min-w-0 flex-1 truncate">
            {workingDirectory}
          </span>
          {completedAt && <span>{formatClock(completedAt)}</span>}
          {data.createdBy && <span>by {data.createdBy}</span>}
        </footer>
      )}
    </NodeShell>
  );
}

/**
 * Mounted only while the command runs, so the timer ends with it, and each tick redraws this span
 * instead of the whole node with its output.
 */
function Elapsed({ startedAt }: { startedAt: string }) {
  // The count itself is never read; changing it is what causes the redraw.
  const [, tick] = useState(0);
  useEffect(() => {
    const timer = setInterval(() => tick((count) => count + 1), 1000);
    return () => clearInterval(timer);
  }, []);
  // Worked out from the start time on each redraw and not from the count, so late or skipped ticks
  // add no error.
  return <span className="tabular-nums">{formatElapsed(startedAt)}</span>;
}
