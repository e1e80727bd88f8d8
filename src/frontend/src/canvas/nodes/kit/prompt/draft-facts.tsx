import { ContextPressureGauge } from '../context/context-pressure-gauge.js';
import { useContextEstimate } from '../context/use-context-estimate.js';

type DraftFactsProps = { nodeId: string; draft: string; threshold: number };

/** How long the draft is, and how full the context gets with it. */
export function DraftFacts({ nodeId, draft, threshold }: DraftFactsProps) {
  const { totalTokens, mode } = useContextEstimate(nodeId, draft);
  return (
    <span className="flex items-center gap-2 text-ink-faint text-xs tabular-nums">
      {draft.length} characters
      <ContextPressureGauge tokens={totalTokens} mode={mode} threshold={threshold} />
    </span>
  );
}
