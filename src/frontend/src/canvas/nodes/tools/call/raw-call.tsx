/*
 * Shows either the arguments or the result of a tool call just as stored, with a switch between
 * the two.
 */
import { useState } from 'react';
import { PlainValue } from '../../kit/plain-value.js';
import type { ToolCall } from '../tool-call-data.js';
import { ViewSwitch } from '../view-switch.js';

/** Arguments and result as they are stored. */
export function RawCall({ call }: { call: ToolCall }) {
  // Kept in this component, so collapsing the node or leaving the raw view brings it back to the
  // result.
  const [tab, setTab] = useState<'args' | 'result'>('result');
  return (
    <div className="flex min-h-0 flex-auto flex-col items-start gap-2 p-2.5 group-data-sized/node:flex-1">
      <ViewSwitch label="Value" views={['args', 'result']} current={tab} onChange={setTab} />
      <PlainValue
        value={tab === 'args' ? call.toolArgs : call.toolResult}
        className="max-h-75 min-h-10 w-full flex-auto group-data-sized/node:max-h-none"
      />
    </div>
  );
}
