import { RotateCcw } from 'lucide-react';
import { Button } from '#lib/ui/button.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { textOf } from '#shared/values/unknown-values.js';
import { INPUT_KINDS } from '../../canvas/nodes/chat/input/input-kinds.js';
import { InlineSpinner } from '../../canvas/nodes/kit/inline-spinner.js';

type TurnStateProps = { lastInput: CanvasNode | null; onRetry: (input: CanvasNode) => void };

/** Below the last message: that its answer is on the way, or that it did not arrive as a whole. */
export function TurnState({ lastInput, onRetry }: TurnStateProps) {
  const { interactionState, isWaiting } = lastInput?.data ?? {};
  return (
    <div role="status" className="flex min-h-8 items-center gap-2 pl-6 text-ink-faint text-sm">
      {interactionState === 'processing' && (
        <>
          <InlineSpinner />
          {isWaiting
            ? 'Waiting for another answer…'
            : (INPUT_KINDS[textOf(lastInput?.type)]?.thinking ?? 'Thinking...')}
        </>
      )}
      {lastInput && interactionState === 'ready' && (
        <Button size="small" onClick={() => onRetry(lastInput)}>
          <RotateCcw />
          Ask again
        </Button>
      )}
    </div>
  );
}
