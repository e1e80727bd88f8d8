/*
 * Lays out a tool call for reading: its result first, then the file it has written, if there is
 * one, and its arguments folded away below. The result scrolls in a box of limited height, and a
 * node with a size of its own lifts that limit.
 */
import { Fold } from '../../kit/fold.js';
import { PlainValue } from '../../kit/plain-value.js';
import { ToolResult } from '../result/render-tool-result.js';
import type { ToolCall } from '../tool-call-data.js';
import { findWrittenFile, readToolArgs } from '../write-tools.js';
import { WrittenFile } from './written-file.js';

/** What a call has brought, in a form made for reading. */
export function FormattedCall({ call }: { call: ToolCall }) {
  const file = findWrittenFile(call);
  // Counting the keys of what was read, and not the stored value, leaves the fold out when there
  // is nothing to show.
  const args = readToolArgs(call.toolArgs);
  return (
    <div className="flex min-h-0 flex-auto flex-col gap-2 p-2.5 text-sm group-data-sized/node:flex-1">
      <div className="nodrag nowheel max-h-75 min-h-10 flex-initial overflow-y-auto group-data-sized/node:max-h-none">
        <ToolResult result={call.toolResult} />
      </div>
      {file && <WrittenFile {...file} />}
      {Object.keys(args).length > 0 && (
        <div className="shrink-0 text-ink-faint text-xs">
          <Fold title={() => 'Args'}>
            <PlainValue value={args} className="max-h-37.5" />
          </Fold>
        </div>
      )}
    </div>
  );
}
