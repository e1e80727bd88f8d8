import { useMemo, useRef } from 'react';
import { classNames } from '#lib/ui/class-names.js';
import { Pager } from '#lib/ui/pager.js';
import { formatMoment } from '#lib/words/format-times.js';
import { highlightFindMatches } from '../find/highlight-find-matches.js';
import { RecordText } from '../reader/record-text.js';
import type { ConversationTurn } from './conversation-turns.js';
import { ImportedPicture } from './imported-picture.js';
import { usePages } from './use-pages.js';

/** An archive of tweets is one file, and all of its tens of thousands at once would bring the window to a halt. */
const TURNS_PER_PAGE = 200;
/** A page of a file that is no conversation: as many whole lines as 100,000 letters hold. */
const TEXT_PAGES = /.{1,100000}(?:\n|$)|.{1,100000}/gsu;

type ConversationFileViewerProps = {
  /** The service that the file comes from, whose pictures lie apart. */
  source?: string;
  text: string;
  /** Null for a file that is no conversation: its text is shown as it stands. */
  turns: ConversationTurn[] | null;
  findTerm: string;
  /** Counts through the whole file, from 1. */
  currentMatch: number;
};

export function ConversationFileViewer({
  source = '',
  text,
  turns,
  findTerm,
  currentMatch,
}: ConversationFileViewerProps) {
  const texts = useMemo(
    () => turns?.map(({ plainText }) => plainText) ?? text.match(TEXT_PAGES) ?? [],
    [turns, text],
  );
  const pageSize = turns ? TURNS_PER_PAGE : 1;
  const { page, setPage, pageCount, first, marksBefore } = usePages({
    texts,
    pageSize,
    findTerm,
    currentMatch,
  });
  const top = useRef<HTMLDivElement>(null);
  const currentIn = (place: number) => currentMatch - marksBefore[place]!;
  return (
    <div ref={top} className="flex flex-col gap-3">
      {turns ? (
        <ol className="flex flex-col gap-3">
          {turns.slice(first, first + pageSize).map(({ content, isTyped, pictures, ...turn }, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: turns never change their place in a file
            <Turn key={first + place} {...turn}>
              {pictures?.map((picture) => (
                <ImportedPicture key={picture.name} source={source} picture={picture} />
              ))}
              <RecordText
                text={content}
                isTyped={isTyped}
                findTerm={findTerm}
                currentMatch={currentIn(first + place)}
              />
            </Turn>
          ))}
        </ol>
      ) : (
        <pre className="whitespace-pre-wrap break-words font-mono text-ink-soft text-xs leading-5">
          {highlightFindMatches(texts[first] ?? '', findTerm, currentIn(first))}
        </pre>
      )}
      <Pager
        label="the file"
        page={page}
        pageCount={pageCount}
        onChange={(next) => {
          setPage(next);
          top.current?.scrollIntoView();
        }}
      />
    </div>
  );
}

function Turn({
  isUser,
  speaker,
  timestamp,
  children,
}: Pick<ConversationTurn, 'isUser' | 'speaker' | 'timestamp'> & { children: React.ReactNode }) {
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
            {formatMoment(timestamp)}
          </time>
        )}
      </p>
      {children}
    </li>
  );
}
