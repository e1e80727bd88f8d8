import { classNames } from '../../lib/class-names.js';
import { listFindMarks } from '../find/find-matches.js';
import { highlightFindMatches } from '../find/highlight-find-matches.js';
import type { ConversationTurn } from './conversation-turns.js';

type ConversationFileViewerProps = {
  text: string;
  /** Null for what is no conversation: it is shown as it stands. */
  turns: ConversationTurn[] | null;
  findTerm: string;
  /** Counts through the whole file, from 1. */
  currentMatch: number;
};

export function ConversationFileViewer({ text, turns, findTerm, currentMatch }: ConversationFileViewerProps) {
  if (!turns) {
    return (
      <pre className="whitespace-pre-wrap break-words font-mono text-ink-soft text-xs leading-5">
        {highlightFindMatches(text, findTerm, currentMatch)}
      </pre>
    );
  }
  let marksBefore = 0;
  return (
    <ol className="flex flex-col gap-3">
      {turns.map(({ content, ...turn }, index) => {
        const current = currentMatch - marksBefore;
        marksBefore += listFindMarks(content, findTerm).length;
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: turns never change their place in a file
          <Turn key={index} {...turn}>
            {highlightFindMatches(content, findTerm, current)}
          </Turn>
        );
      })}
    </ol>
  );
}

function Turn({
  isUser,
  speaker,
  timestamp,
  children,
}: Omit<ConversationTurn, 'content'> & { children: React.ReactNode }) {
  const time = new Date(timestamp ?? Number.NaN);
  return (
    <li
      className={classNames(
        'rounded-md border-l-2 bg-panel px-3 py-2 [contain-intrinsic-size:auto_6rem] [content-visibility:auto]',
        isUser ? 'border-sun' : 'border-local',
      )}
    >
      <p className="mb-1 flex flex-wrap items-baseline gap-x-2 text-xs">
        <span className={classNames('font-medium', isUser ? 'text-sun' : 'text-local')}>{speaker}</span>
        {!Number.isNaN(time.getTime()) && (
          <time dateTime={timestamp} className="text-ink-faint">
            {time.toLocaleString()}
          </time>
        )}
      </p>
      <div className="whitespace-pre-wrap break-words">{children}</div>
    </li>
  );
}
