import { Wrench } from 'lucide-react';
import { useState } from 'react';
import { Fold } from '../../canvas/nodes/kit/fold.js';
import { InlineSpinner } from '../../canvas/nodes/kit/inline-spinner.js';
import { WrittenFile } from '../../canvas/nodes/tools/call/written-file.js';
import { type CardView, ToolCallCard } from '../../canvas/nodes/tools/group/tool-call-card.js';
import { ToolResult } from '../../canvas/nodes/tools/result/render-tool-result.js';
import { hasVisibleArtifact } from '../../canvas/nodes/tools/result/visible-artifact.js';
import { findWrittenFile } from '../../canvas/nodes/tools/write-tools.js';
import type { LinearToolCall } from '../../canvas/transcripts/linear-messages.js';
import { ProposedKeystones } from '../../explorer/keystones/proposed-keystones.js';

/** What tools did for an answer: in one line, but for what they have made to look at. */
export function ToolCalls({ calls }: { calls: LinearToolCall[] }) {
  const artifacts = calls.filter(hasVisibleArtifact);
  const others = calls.filter((call) => !artifacts.includes(call));
  return (
    <div className="flex flex-col gap-2">
      {others.length > 0 && (
        <div className="text-ink-faint text-xs">
          <Fold title={() => <ToolNames calls={others} />}>
            <div className="flex flex-col gap-1.5 py-1">
              {others.map((call, index) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: calls are only added at the end
                <OpenableCall key={index} call={call} />
              ))}
            </div>
          </Fold>
        </div>
      )}
      <ProposedKeystones calls={calls.map(toToolCall)} />
      {artifacts.map((call, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: calls are only added at the end
        <Artifact key={index} call={call} />
      ))}
    </div>
  );
}

function ToolNames({ calls }: { calls: LinearToolCall[] }) {
  const failures = calls.filter(({ status }) => status === 'error').length;
  return (
    <span className="flex items-center gap-1.5">
      {calls.some(({ status }) => status === 'pending') ? (
        <InlineSpinner />
      ) : (
        <Wrench aria-hidden className="size-3.5 shrink-0" />
      )}
      <span className="truncate">{[...new Set(calls.map(({ name }) => name))].join(', ')}</span>
      {failures > 0 && <span className="shrink-0 text-bad">{failures} failed</span>}
    </span>
  );
}

function OpenableCall({ call }: { call: LinearToolCall }) {
  const [isOpen, setIsOpen] = useState(false);
  const [view, setView] = useState<CardView>({ format: 'formatted', tab: 'result' });
  return (
    <ToolCallCard
      call={toToolCall(call)}
      isOpen={isOpen}
      onToggle={() => setIsOpen(!isOpen)}
      view={view}
      onChangeView={setView}
    />
  );
}

function Artifact({ call }: { call: LinearToolCall }) {
  const file = findWrittenFile(toToolCall(call));
  return (
    <div className="flex flex-col gap-2 rounded-lg border border-line p-3 text-sm">
      {file ? <WrittenFile {...file} /> : <ToolResult result={call.result} />}
    </div>
  );
}

function toToolCall({ name, args, result, status }: LinearToolCall) {
  return { toolName: name, toolArgs: args, toolResult: result, status };
}
