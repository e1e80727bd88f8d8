/*
 * Draws one turn of a builder conversation according to its type. Words of the user stand at the
 * right, those of the assistant and errors at the left, and tool steps become a small line that
 * unfolds. BuilderTurnBubble sorts out metadata and steps first, so Content has to deal with
 * spoken turns and errors alone.
 */
import { CircleAlert, FileCode } from 'lucide-react';
import type { ReactNode } from 'react';
import { MarkdownLite } from '#lib/markdown/markdown-lite.js';
import { classNames } from '#lib/ui/class-names.js';
import { LongText } from '#lib/ui/long-text.js';
import { formatClock } from '#lib/words/format-times.js';
import type { ShownTurn } from './builder-kind.js';

/**
 * Passed to LongText as its limit for the text of an unfolded step.
 */
const SHOWN_LENGTH = 600;

/** One bubble of the conversation: what was said. */
export function BuilderTurnBubble({ turn }: { turn: ShownTurn }) {
  // Metadata is stored among the turns but is nothing that was said.
  if (turn.type === 'metadata') return null;
  const { type, timestamp } = turn;
  if (type === 'code') return <Step turn={turn} />;
  return (
    <li
      className={classNames(
        'flex max-w-[80%] flex-col gap-1 rounded-lg px-3 py-2',
        type === 'user' ? 'self-end bg-raised' : 'self-start border border-line bg-panel',
      )}
    >
      <Content turn={turn} />
      {timestamp && (
        <time dateTime={timestamp} className="text-xs opacity-70">
          {formatClock(timestamp)}
        </time>
      )}
    </li>
  );
}

function Content({ turn }: { turn: Exclude<ShownTurn, { type: 'metadata' | 'code' }> }): ReactNode {
  if (turn.type === 'error') {
    return (
      <p role="alert" className="flex items-start gap-2 break-words text-bad">
        <CircleAlert aria-hidden className="mt-0.5 size-4 shrink-0" />
        Error: {turn.error}
      </p>
    );
  }
  // Markdown is for the assistant's words; what the user typed appears as it is, line breaks
  // included.
  if (turn.type === 'assistant') return <MarkdownLite text={turn.content} />;
  return <p className="whitespace-pre-wrap break-words">{turn.content}</p>;
}

/** What the builder did between its words: one quiet line, and all of it for who wants to know. */
function Step({ turn: { content = '', filename, code } }: { turn: Extract<ShownTurn, { type: 'code' }> }) {
  // The summary is the file name or else the first line: "Tool x\nmore" without a file name shows
  // "Tool x". Unfolded, the code comes before the content, and a step with neither shows an empty
  // text.
  return (
    <li className="self-start text-ink-faint text-xs">
      <details>
        <summary className="flex cursor-pointer items-center gap-2">
          <FileCode aria-hidden className="size-3.5 shrink-0" />
          {filename ?? content.split('\n', 1)[0]}
        </summary>
        <div className="mt-1 rounded-md bg-ground p-2 font-mono text-ink-soft [font-variant-ligatures:none]">
          <LongText text={code ?? content} limit={SHOWN_LENGTH} />
        </div>
      </details>
    </li>
  );
}
