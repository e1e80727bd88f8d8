import { useState } from 'react';
import { Badge } from '#lib/ui/badge.js';
import { ErrandText } from '#lib/work/errand-text.js';
import type { RoundtableReply, RoundtableResult } from '#shared/graph/roundtable-run.js';
import { listOf } from '#shared/values/unknown-values.js';
import { useChatActions } from '../../../actions/chat-actions.js';
import { useCanvas } from '../../../controller/canvas-context.js';
import { NodeBody } from '../../kit/node-body.js';
import { NodeButton } from '../../kit/node-button.js';
import { NodeHeader } from '../../kit/node-header.js';
import { NodeShell } from '../../kit/node-shell.js';
import { NodeTime } from '../../kit/node-time.js';
import { PROVIDER_LOOK } from '../../kit/provider-look.js';
import { useNodeWriting } from '../../kit/use-node-text.js';
import type { CanvasNodeProps } from '../../node-component.js';
import { TranscriptExportDialog } from '../transcript/transcript-export-dialog.js';
import { ContinueBar } from './continue-bar.js';
import { GrowingWords } from './growing-words.js';
import { askForSynthesis, takeSynthesis } from './regenerate-synthesis.js';
import { Results } from './results.js';
import type { RoundtableResponseData } from './roundtable-data.js';
import { RunProgress } from './run-progress.js';
import { SegmentList } from './segment-list.js';
import { Synthesis } from './synthesis.js';

/** One roundtable: how far it is, what every model said, and what that comes to. */
export function RoundtableResponseNode({ id, data, selected }: CanvasNodeProps<RoundtableResponseData>) {
  const { cancelRoundtableStream } = useChatActions();
  const canvas = useCanvas();
  const [isExporting, setIsExporting] = useState(false);
  const synthesis = useNodeWriting<RoundtableReply>(id, {
    kind: 'synthesis',
    path: '/api/roundtable/run',
    ask: () => askForSynthesis(canvas, id),
    take: (reply) => takeSynthesis(canvas, id, reply),
    failure: 'The synthesis could not be written again',
  });
  const { synthesisProcess, cancelHandleId, runId, timestamp, segments } = data;
  const results = listOf(data.roundtableResults) as RoundtableResult[];
  const isRunning = synthesisProcess !== undefined && (synthesisProcess.stage ?? 'complete') !== 'complete';
  return (
    <NodeShell
      {...{ id, data, selected }}
      look={PROVIDER_LOOK.lumora}
      minWidth={results.length > 0 ? 650 : 300}
      minHeight={results.length > 0 ? 280 : 180}
      isStreaming={isRunning}
    >
      <NodeHeader
        icon={PROVIDER_LOOK.lumora.icon}
        title={data.label || 'Orchestrator'}
        isBypassed={data.bypassed}
      >
        {results.length > 0 && <Badge tone="sun">ROUNDTABLE</Badge>}
        {timestamp && <NodeTime timestamp={timestamp} />}
        {isRunning && cancelHandleId && (
          <NodeButton look="danger" title="Cancel streaming run" onClick={() => cancelRoundtableStream(id)}>
            Cancel
          </NodeButton>
        )}
        {runId && <NodeButton onClick={() => setIsExporting(true)}>Export transcript</NodeButton>}
      </NodeHeader>
      <RunProgress data={data} />
      {results.length > 0 && (
        <Results nodeId={id} results={results} isComplete={!isRunning} synthesis={synthesis} />
      )}
      <NodeBody>
        {isRunning && data.content ? (
          <GrowingWords nodeId={id} speaker="synthesis" saved={data.content} />
        ) : (
          <ErrandText errand={synthesis.name}>
            {segments?.length ? <SegmentList segments={segments} /> : <Synthesis data={data} />}
          </ErrandText>
        )}
      </NodeBody>
      <ContinueBar nodeId={id} />
      {runId && (
        <TranscriptExportDialog runId={runId} isOpen={isExporting} onClose={() => setIsExporting(false)} />
      )}
    </NodeShell>
  );
}
