import { MarkdownLite } from '#lib/markdown/markdown-lite.js';
import type { ThreadEntry } from '#shared/graph/roundtable-run.js';
import { useCanvasSearch } from '../../../find/canvas-search.js';
import { isToolCall } from './roundtable-data.js';
import { ThreadToolCall } from './thread-tool-call.js';

/** What a model said and did before its answer. */
export function ResultThread({ thread, answer }: { thread: ThreadEntry[]; answer: string }) {
  const { term } = useCanvasSearch();
  const steps = thread.filter((entry) => isToolCall(entry) || !repeatsAnswer(entry, answer));
  return steps.map((entry, index) => (
    // biome-ignore-start lint/suspicious/noArrayIndexKey: a thread never changes
    <div key={index} className="border-line-strong border-l-2 pl-3">
      {isToolCall(entry) ? (
        <ThreadToolCall call={entry} />
      ) : (
        <>
          <h6 className="text-ink-faint text-xs">{titleOf(entry)}</h6>
          <MarkdownLite text={entry.text} highlightTerm={term} />
        </>
      )}
    </div>
    // biome-ignore-end lint/suspicious/noArrayIndexKey: see above
  ));
}

function repeatsAnswer({ type, role, text = '' }: ThreadEntry, answer: string): boolean {
  const isModelText = type === 'assistantText' || role === 'model';
  return isModelText && ['', answer.trim()].includes(text.trim());
}

function titleOf({ role = 'assistant' }: ThreadEntry): string {
  return role === 'model' ? 'Model round' : role;
}
