import { highlightMatches } from '#lib/markdown/highlight-matches.js';
import { MarkdownLite } from '#lib/markdown/markdown-lite.js';
import { useCanvasSearch } from '../../../find/canvas-search.js';

type SentMessageProps = {
  text: string;
  /** What the user wrote stays as it is. */
  isByModel?: boolean;
};

/** The message of an input node that has been sent. */
export function SentMessage({ text, isByModel }: SentMessageProps) {
  const { term } = useCanvasSearch();
  return (
    <div className="nodrag nopan nowheel [unicode-bidi:plaintext] max-h-96 flex-auto cursor-text select-text overflow-y-auto whitespace-pre-wrap break-words px-3 py-2.5 text-base text-ink group-data-sized/node:max-h-none group-data-sized/node:flex-1">
      {isByModel ? <MarkdownLite text={text} highlightTerm={term} /> : highlightMatches(text, term)}
    </div>
  );
}
