/*
 * Searches past conversations for a topic and lists the passages that fit, along with projects
 * whose names match it. The search starts with the whole topic; if that brings little, a second
 * one goes out for its last word alone, and its hits take over when they arrive. Projects are
 * filtered separately and do not count towards what is little. Each passage can be unfolded to its
 * full text, and from there the conversation may be opened.
 */
import { Waypoints } from 'lucide-react';
import { useMemo, useState } from 'react';
import { MarkdownLite } from '#lib/markdown/markdown-lite.js';
import { useAnswer } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { ErrorState, LoadingState } from '#lib/ui/states.js';
import { raise } from '#lib/window/window-events.js';
import { formatDay } from '#lib/words/format-times.js';
import { readableMemory } from '#lib/words/readable-memory.js';
import type { MemorySearchAnswer } from '#shared/memory/memory-search.js';
import { openConversationOf } from '../explorer/records/open-record.js';
import { useProjects } from '../projects/project-list.js';
import { findWords, isNamedIn, pickTalk, searchPath, type TalkOn } from './find-talk.js';

/**
 * Two hits are few enough for the wider search, three are not.
 */
const FEW = 3;

/** What the user and the models have said on a topic, the best first. */
export function SaidBefore({ topic }: { topic: string }) {
  const { data, error, isLoading, reload } = useAnswer<MemorySearchAnswer>(searchPath(topic));
  // Not the raw results but those that pickTalk keeps for the topic, and it is these that are
  // counted below.
  const exact = useMemo(() => data && pickTalk(data.results, topic), [data, topic]);
  // Who follows baroque choirs mostly says "choir".
  const [subject] = findWords(topic).slice(-1);
  // An unanswered first search is not a poor one, so the wider search waits for its result. It
  // also needs a last word to look for, which a topic without usable words does not give.
  const isRare = exact !== null && exact.length < FEW && subject !== undefined;
  const wider = useAnswer<MemorySearchAnswer>(isRare ? searchPath(subject) : null);
  // The exact hits stay on screen until the wider answer is there. They are then replaced and not
  // added to, so no passage is listed twice by the two searches.
  const found = useMemo(
    () => (wider.data && subject ? pickTalk(wider.data.results, subject) : exact),
    [wider.data, subject, exact],
  );
  // Stays undefined until the projects are loaded, which below counts as having none.
  const projects = useProjects().data?.filter(({ name, archived }) => !archived && isNamedIn(name, topic));
  // Without the check on the wider search, the sentence about never having talked would show while
  // that search is still running.
  const isSilent = found?.length === 0 && !wider.isLoading;
  return (
    <section aria-label="In your conversations">
      <h2 className="border-line border-b pb-2 font-semibold text-base">In your conversations</h2>
      {projects?.map(({ id, name }) => (
        <button
          key={id}
          type="button"
          onClick={() => raise('kestrelbay:open-project-graph', { projectId: id })}
          className="flex w-full items-center gap-3 border-line border-b px-2 py-3 text-left hover:bg-raised/50 [&_svg]:size-4"
        >
          <Waypoints aria-hidden className="text-ink-faint" />
          <span className="min-w-0 flex-1 break-words">{name}</span>
          <span className="text-ink-faint text-sm">Project</span>
        </button>
      ))}
      {(isLoading || wider.isLoading) && <LoadingState label="Looking through your conversations…" />}
      {error && !data && (
        <ErrorState title="Your conversations could not be searched" message={error} onRetry={reload} />
      )}
      {isSilent && !projects?.length && (
        <p className="py-3 text-ink-faint">You have not talked about it yet.</p>
      )}
      <ul>
        {found?.map(({ passage, record }) => (
          <Talk key={passage} {...{ topic, passage, record }} />
        ))}
      </ul>
    </section>
  );
}

function Talk({ topic, passage, record }: TalkOn & { topic: string }) {
  const [isOpen, setIsOpen] = useState(false);
  // Gives nothing where there is no conversation to open, and the button is then left out. The
  // callback tells by the full topic, not by the widened last word, which words in the
  // conversation are meant.
  const openConversation = openConversationOf(record, useProjects().data ?? [], (said) =>
    isNamedIn(said, topic),
  );
  // The row shows only the passage that matched, cut to two lines; this is the text of the whole
  // record, shown once it is unfolded.
  const text = readableMemory(record);
  return (
    <li className="border-line border-b">
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
        className="flex w-full items-baseline gap-4 px-2 py-3 text-left hover:bg-raised/50"
      >
        <span className="line-clamp-2 min-w-0 flex-1 break-words">{passage}</span>
        <span className="shrink-0 text-ink-faint text-sm">{formatDay(record.timestamp)}</span>
      </button>
      {isOpen && (
        <div className="flex flex-col items-start gap-3 px-2 pb-4 text-ink-soft">
          <MarkdownLite text={text} />
          {openConversation && (
            <Button size="small" onClick={openConversation}>
              Open the conversation
            </Button>
          )}
        </div>
      )}
    </li>
  );
}
