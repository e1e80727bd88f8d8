import { highlightMatches } from '#lib/markdown/highlight-matches.js';
import { useCanvasSearch } from '../../../find/canvas-search.js';

/** The message of an input node that has been sent. */
export function SentMessage({ text }: { text: string }) {
  const { term } = useCanvasSearch();
  return (
    <div className="nodrag nopan nowheel [unicode-bidi:plaintext] max-h-96 flex-auto cursor-text select-text overflow-y-auto whitespace-pre-wrap break-words px-3 py-2.5 text-base text-ink group-data-sized/node:max-h-none group-data-sized/node:flex-1">
      {highlightMatches(text, term)}
    </div>
  );
}
