import { useState } from 'react';
import { MarkdownLite } from '#lib/markdown/markdown-lite.js';
import { useAnswer } from '#lib/server/use-answer.js';
import { classNames } from '#lib/ui/class-names.js';
import { ErrorState, LoadingState } from '#lib/ui/states.js';
import { formatMoment } from '#lib/words/format-times.js';
import type { ArchivedMemory, WholeArchivedMemory } from '#shared/memory/archived-memories.js';
import { nameConversation } from '#shared/memory/conversation-title.js';
import { ARCHIVE_PATH } from './change-archive.js';
import { type readBeginning, readEntryText } from './entry-text.js';

type ArchivedTextProps = { id: string; beginning: ReturnType<typeof readBeginning> };

/** The beginning of a memory, which opens all of it: nobody should decide on what they cannot read. */
export function ArchivedText({ id, beginning }: ArchivedTextProps) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
        className={classNames(
          'max-w-full break-words text-left hover:underline hover:decoration-line-strong hover:underline-offset-4',
          isOpen ? 'line-clamp-1 font-medium' : 'line-clamp-3',
        )}
      >
        {beginning.name}
        {beginning.answer && <span className="text-ink-soft"> {beginning.answer}</span>}
      </button>
      {isOpen && <WholeText id={id} />}
    </>
  );
}

function WholeText({ id }: { id: string }) {
  const { data, error, reload } = useAnswer<WholeArchivedMemory>(`${ARCHIVE_PATH}/${encodeURIComponent(id)}`);
  if (!data)
    return error ? (
      <ErrorState title="This memory could not be opened" message={error} onRetry={reload} />
    ) : (
      <LoadingState />
    );
  return (
    <>
      <section
        aria-label="Whole memory"
        // biome-ignore lint/a11y/noNoninteractiveTabindex: long texts are scrolled with the keyboard too
        tabIndex={0}
        className="my-2 max-h-96 overflow-y-auto rounded-md border border-line bg-ground px-3 py-2"
      >
        <MarkdownLite text={readEntryText(data)} />
      </section>
      {data.keptCopy && (
        <p className="mb-1 text-good text-sm">
          Nothing is lost: the same words are still in your memory, {describePlace(data.keptCopy)}.
        </p>
      )}
    </>
  );
}

function describePlace({ timestamp, title = '' }: ArchivedMemory): string {
  const conversation = nameConversation(title);
  return [timestamp && `from ${formatMoment(timestamp)}`, conversation && `in “${conversation}”`]
    .filter(Boolean)
    .join(' ');
}
