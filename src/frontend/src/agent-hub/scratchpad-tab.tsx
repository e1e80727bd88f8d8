/*
 * Lists the working notes of agents from all projects, shows the chosen one, and deletes notes
 * with a way back. The list carries a note's key, project, size and time; its text is loaded by
 * NoteText when it is opened, and by removeNote before it is deleted. The key and the project
 * together name a note, in the list as well as in the requests, and all paths share one prefix, by
 * which the answers are reloaded.
 */
import { Clock, StickyNote, Trash2 } from 'lucide-react';
import { MarkdownLite } from '#lib/markdown/markdown-lite.js';
import { sendJson } from '#lib/server/api.js';
import { loadAnswer, reloadAnswers, useAnswer } from '#lib/server/use-answer.js';
import { attempt } from '#lib/server/use-attempts.js';
import { Badge } from '#lib/ui/badge.js';
import { RelativeTime } from '#lib/ui/relative-time.js';
import { EmptyState, ErrorState, LoadingState } from '#lib/ui/states.js';
import { offerUndo } from '#lib/window/offer-undo.js';
import { countOf } from '#lib/words/count-of.js';
import { formatMoment } from '#lib/words/format-times.js';
import { joinFacts } from '#lib/words/join-facts.js';
import type { ScratchEntry, ScratchList, ScratchNote } from '#shared/agents/agent-records.js';
import { formatByteSize } from '#shared/texts/format-byte-size.js';
import { formatRelative } from './format-relative.js';
import { RecordArticle } from './record-article.js';
import { RecordCount } from './record-count.js';
import { RecordReader } from './record-reader.js';

/**
 * The slash at the end matters: paths are made by appending to it, and reloading by this prefix
 * covers the list and the texts of notes alike.
 */
const SCRATCHPAD = '/api/scratchpad/';

/** The notes that agents keep for themselves while they work. */
export function ScratchpadTab() {
  const { data, error, isLoading, reload } = useAnswer<ScratchList>(`${SCRATCHPAD}list?everywhere=true`, {
    failure: 'The scratchpad could not be loaded',
  });
  if (!data) return error ? <ErrorState message={error} onRetry={reload} /> : <LoadingState />;
  // The empty list is caught here, before the reader, so that no count or refresh button stands
  // above it.
  if (data.entries.length === 0) {
    return (
      <EmptyState
        icon={<StickyNote />}
        title="No scratchpad entries."
        hint="Agents use the scratchpad for temporary working notes during sessions, and you can read along."
      />
    );
  }
  // Built for each note, so that the row and the opened article delete the same one.
  const actionsOf = (note: ScratchEntry) => [
    { label: 'Delete', icon: <Trash2 />, isDanger: true, onSelect: () => void removeNote(note) },
  ];
  return (
    <RecordReader
      name="agent-notes"
      label="Scratchpad entries"
      above={
        <RecordCount
          text={countOf(data.entries.length, 'entry', 'entries')}
          isLoading={isLoading}
          onRefresh={() => reloadAnswers(SCRATCHPAD)}
        />
      }
      items={data.entries}
      itemKey={queryOf}
      row={(note) => ({
        title: note.key,
        badge: note.expired && (
          <Badge tone="sun">
            <Clock className="size-3" /> expired
          </Badge>
        ),
        detail: joinFacts(note.project?.name, formatByteSize(note.size)),
        meta: <RelativeTime time={note.updatedAt} format={formatRelative} />,
        actions: actionsOf(note),
      })}
      error={error}
      onRetry={reload}
    >
      {(note) => (
        <RecordArticle
          title={note.key}
          facts={joinFacts(note.project?.name, formatMoment(note.updatedAt))}
          actions={actionsOf(note)}
        >
          <NoteText note={note} />
        </RecordArticle>
      )}
    </RecordReader>
  );
}

function NoteText({ note }: { note: ScratchEntry }) {
  // The path changes with the note, and with it the answer that is shown.
  const { data, error, reload } = useAnswer<ScratchNote>(pathOf(note), {
    failure: 'Failed to load content.',
  });
  if (!data) {
    return error ? <ErrorState message={error} onRetry={reload} /> : <LoadingState label="Loading..." />;
  }
  // Some keep lists for programs, whose lines would run together.
  const isData = /^\s*[[{]/.test(data.content);
  // The first character after any white space decides: {"a":1} keeps its lines as they are, while
  // "- [ ] a" is read as Markdown.
  return isData ? (
    <pre className="whitespace-pre-wrap break-words font-mono text-ink-soft text-xs leading-5">
      {data.content}
    </pre>
  ) : (
    <MarkdownLite text={data.content} />
  );
}

/**
 * Deletes at once, without asking first, and offers an undo instead. The steps run one after the
 * other within attempt, so one that fails keeps the later ones from running.
 */
async function removeNote(note: ScratchEntry): Promise<void> {
  const { key, project } = note;
  await attempt('The note was not deleted', async () => {
    // The entry in the list has no text, so it is fetched while the note still exists; undo has
    // nothing else to write back. If this fails, nothing is deleted.
    const { content } = await loadAnswer<ScratchNote>(pathOf(note));
    await sendJson('DELETE', `${SCRATCHPAD}note?${queryOf(note)}`);
    // The list alone is reloaded, not the text, which can no longer be read.
    await reloadAnswers(`${SCRATCHPAD}list`);
    // Writes the note under its old key and project. Afterwards the whole prefix is reloaded,
    // since the text can be read again, too.
    const restore = async () => {
      await sendJson('POST', `${SCRATCHPAD}write`, { key, content, folder: project?.id });
      await reloadAnswers(SCRATCHPAD);
    };
    offerUndo(`“${key}” is deleted`, restore, { failure: 'The note did not come back' });
  });
}

function pathOf(note: ScratchEntry): string {
  return `${SCRATCHPAD}read?${queryOf(note)}`;
}

/** Two projects may have notes of the same name. */
function queryOf({ key, project }: ScratchEntry): string {
  // Key "a b" in project p1 gives key=a+b&folder=p1, and without a project just key=a+b. The same
  // string identifies the row in the list.
  return new URLSearchParams({ key, ...(project && { folder: project.id }) }).toString();
}
