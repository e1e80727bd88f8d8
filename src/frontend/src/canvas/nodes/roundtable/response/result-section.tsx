import { MarkdownLite } from '#lib/markdown/markdown-lite.js';
import { Badge } from '#lib/ui/badge.js';
import { copyText } from '#lib/window/copy-text.js';
import type { RoundtableResult } from '#shared/graph/roundtable-run.js';
import { useChatActions } from '../../../actions/chat-actions.js';
import { useCanvas } from '../../../controller/canvas-context.js';
import { useCanvasSearch } from '../../../find/canvas-search.js';
import { NodeButton } from '../../kit/node-button.js';
import { PROVIDER_LOOK } from '../../kit/provider-look.js';
import { estimateAnswerConfidence } from './answer-confidence.js';
import { ResultThread } from './result-thread.js';
import { answerOf, participantOf } from './roundtable-data.js';

const CONFIDENCE_TONES = { high: 'good', med: 'sun', low: 'bad' } as const;

type ResultSectionProps = {
  nodeId: string;
  result: RoundtableResult;
  /** Its place among the answers. */
  index: number;
  isThreadOpen: boolean;
  onToggleThread: () => void;
};

/** One answer in full, and how its model came to it. */
export function ResultSection({ nodeId, result, index, isThreadOpen, onToggleThread }: ResultSectionProps) {
  const canvas = useCanvas();
  const { spawnAINode } = useChatActions();
  const { term } = useCanvasSearch();
  const participant = participantOf(result);
  const { label, icon: Icon, accent } = PROVIDER_LOOK[participant];
  const answer = answerOf(result);
  const confidence = estimateAnswerConfidence(answer);
  const latency = result.latencyMs ?? result.processingTime;

  /** By the new edge, models know that the message is about this answer. */
  function sendOn(): void {
    const known = new Set(canvas.getEdges());
    spawnAINode(nodeId, participant);
    canvas.setEdges((edges) =>
      edges.map((edge) => (known.has(edge) ? edge : { ...edge, data: { ...edge.data, answerIndex: index } })),
    );
  }

  return (
    <section className="flex flex-col gap-1.5 py-3 first:pt-0 last:pb-0">
      <header className="flex items-center gap-2">
        <Icon aria-hidden color={accent} className="size-4" />
        <h5 className="flex-1 font-medium">{label} Response:</h5>
        {/* A short right answer has a low one. */}
        <span className="text-ink-faint text-xs">by length and wording</span>
        <Badge tone={CONFIDENCE_TONES[confidence]}>confidence: {confidence}</Badge>
        {Boolean(result.thread?.length) && (
          <NodeButton look="quiet" aria-expanded={isThreadOpen} onClick={onToggleThread}>
            {isThreadOpen ? 'Hide thread' : 'Show thread'}
          </NodeButton>
        )}
      </header>
      {answer ? (
        <MarkdownLite text={answer} highlightTerm={term} />
      ) : (
        <p className="text-ink-faint">(no text)</p>
      )}
      {result.error && <p className="text-bad">{result.error}</p>}
      <footer className="flex items-center gap-1.5">
        <NodeButton onClick={() => void copyText(answer)}>Copy</NodeButton>
        <NodeButton style={{ borderColor: accent }} onClick={sendOn}>
          Send to new node
        </NodeButton>
        <span className="text-ink-faint text-xs">
          {latency === undefined ? 'Processed' : `Processed in ${latency}ms`}
        </span>
      </footer>
      {isThreadOpen && <ResultThread thread={result.thread ?? []} answer={answer} />}
    </section>
  );
}
