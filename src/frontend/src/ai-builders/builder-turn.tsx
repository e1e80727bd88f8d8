import { CircleAlert, FileCode } from 'lucide-react';
import type { ReactNode } from 'react';
import { classNames } from '../lib/class-names.js';
import { formatClock } from '../lib/format-times.js';
import { MarkdownLite } from '../lib/markdown/markdown-lite.js';
import { LongText } from '../lib/ui/long-text.js';
import type { ShownTurn } from './builder-kind.js';

const SHOWN_LENGTH = 600;

/** One bubble of the conversation: what was said, or what a tool was told and has answered. */
export function BuilderTurnBubble({ turn }: { turn: ShownTurn }) {
  if (turn.type === 'metadata') return null;
  const { type, timestamp } = turn;
  return (
    <li
      className={classNames(
        'flex max-w-[80%] flex-col gap-1 rounded-lg px-3 py-2',
        type === 'user' ? 'self-end bg-sun text-on-sun' : 'self-start border border-line bg-panel',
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

function Content({ turn }: { turn: Exclude<ShownTurn, { type: 'metadata' }> }): ReactNode {
  if (turn.type === 'error') {
    return (
      <p role="alert" className="flex items-start gap-2 break-words text-bad">
        <CircleAlert aria-hidden className="mt-0.5 size-4 shrink-0" />
        Error: {turn.error}
      </p>
    );
  }
  if (turn.type === 'assistant') return <MarkdownLite text={turn.content} />;
  if (turn.type === 'user') return <p className="whitespace-pre-wrap break-words">{turn.content}</p>;
  if (!turn.filename) {
    return (
      <div className="font-mono text-ink-soft text-xs [font-variant-ligatures:none]">
        <LongText text={turn.content ?? ''} limit={SHOWN_LENGTH} />
      </div>
    );
  }
  return (
    <>
      <p className="flex items-center gap-2 font-medium">
        <FileCode aria-hidden className="size-4 shrink-0 text-ink-faint" />
        {turn.filename}
      </p>
      {turn.code && (
        <pre className="whitespace-pre-wrap break-words rounded-md bg-ground p-2 font-mono text-ink-soft text-xs">
          {turn.code}
        </pre>
      )}
    </>
  );
}
