import { useState } from 'react';
import { StopButton } from '#lib/ui/stop-button.js';
import type { RoundtableResult } from '#shared/graph/roundtable-run.js';
import { NodeButton } from '../../kit/node-button.js';
import type { useNodeWriting } from '../../kit/use-node-text.js';
import { GrowingSection } from './growing-section.js';
import { ResultSection } from './result-section.js';
import { ResultTiles } from './result-tiles.js';
import { isToolCall } from './roundtable-data.js';

type ResultsProps = {
  nodeId: string;
  results: RoundtableResult[];
  isComplete: boolean;
  /** Writes the synthesis again. */
  synthesis: Pick<ReturnType<typeof useNodeWriting>, 'problem' | 'writing' | 'write'>;
};

/** The answers of all participants: who they are, and on request every word. */
export function Results({ nodeId, results, isComplete, synthesis }: ResultsProps) {
  const { problem, writing, write } = synthesis;
  /** Whoever has read along reads on. */
  const [isOpen, setIsOpen] = useState(!isComplete);
  const [isAllOpen, setIsAllOpen] = useState(false);
  const [openThreads, setOpenThreads] = useState<Record<number, boolean>>({});

  /** Where tools were used, the way to the answer is worth seeing once it is complete. */
  const isThreadOpen = (index: number) => openThreads[index] ?? (isComplete && usesTools(results[index]!));

  function toggleAll(): void {
    setIsAllOpen(!isAllOpen);
    setOpenThreads(Object.fromEntries(results.map((_, index) => [index, !isAllOpen])));
  }

  return (
    <section className="flex shrink-0 flex-col gap-2 border-line border-b px-3 py-2.5 text-sm">
      <header className="flex flex-wrap items-center gap-1.5">
        <h4 className="flex-1 font-medium text-ink-soft">Roundtable Results ({results.length} models)</h4>
        <NodeButton aria-expanded={isOpen} onClick={() => setIsOpen(!isOpen)}>
          {isOpen ? 'Hide' : 'Show'} Details
        </NodeButton>
        {isOpen && <NodeButton onClick={toggleAll}>{isAllOpen ? 'Collapse all' : 'Expand all'}</NodeButton>}
        <NodeButton disabled={writing.isRunning || !isComplete} onClick={write}>
          {writing.isRunning ? 'Regenerating…' : 'Regenerate synthesis'}
        </NodeButton>
        <StopButton errand={writing} className="nodrag" />
      </header>
      {problem && (
        <p role="alert" className="break-words text-bad">
          {problem}
        </p>
      )}
      <ResultTiles results={results} isComplete={isComplete} />
      {isOpen && (
        <div
          // What was opened within the threads closes with all of them.
          key={String(isAllOpen)}
          className="nodrag nowheel max-h-150 divide-y divide-line overflow-y-auto rounded-md border border-(--node-hue)/40 p-3"
        >
          {results.map(
            (result, index) =>
              // biome-ignore-start lint/suspicious/noArrayIndexKey: answers are only added at the end
              result.isGrowing && !isComplete ? (
                <GrowingSection key={index} nodeId={nodeId} result={result} />
              ) : (
                <ResultSection
                  key={index}
                  nodeId={nodeId}
                  result={result}
                  index={index}
                  isThreadOpen={isThreadOpen(index)}
                  onToggleThread={() => setOpenThreads({ ...openThreads, [index]: !isThreadOpen(index) })}
                />
              ),
            // biome-ignore-end lint/suspicious/noArrayIndexKey: see above
          )}
        </div>
      )}
    </section>
  );
}

function usesTools({ thread = [] }: RoundtableResult): boolean {
  return thread.some((entry) => isToolCall(entry) && (entry.name ?? entry.toolName ?? 'tool') !== 'tool');
}
