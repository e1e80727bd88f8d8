/*
 * Draws one compared answer, with its colour and name above a text that scrolls when it is long,
 * and marks it if it won in some aspect.
 */
import { Trophy } from 'lucide-react';
import { MarkdownLite } from '#lib/markdown/markdown-lite.js';
import { classNames } from '#lib/ui/class-names.js';
import type { ComparedSource } from './read-sources.js';

type SourceColumnProps = { source: ComparedSource; isWinner: boolean };

export function SourceColumn({ source: { label, colour, content, note }, isWinner }: SourceColumnProps) {
  // The note is shown only for empty content. That covers a missing node, a text still streaming
  // and a node without text, which readSources tells apart by the note.
  return (
    <article
      className={classNames(
        'min-w-0 rounded-md border bg-ground px-2.5 py-2',
        isWinner ? 'border-sun' : 'border-line',
      )}
    >
      <h4 className="mb-1 flex items-center gap-1.5 font-medium text-xs">
        <span aria-hidden className="size-2 shrink-0 rounded-full" style={{ background: colour }} />
        <span className="min-w-0 flex-1 truncate">{label}</span>
        {isWinner && <Trophy role="img" aria-label="Best in a section" className="size-3.5 text-sun" />}
      </h4>
      <div className="nowheel max-h-75 overflow-y-auto text-xs">
        {content ? <MarkdownLite text={content} /> : <p className="text-ink-faint">{note}</p>}
      </div>
    </article>
  );
}
