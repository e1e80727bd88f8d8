/*
 * Shows one book with its journal, world model and discussions, and lets the user export or delete
 * it. The book, a part of its pages and its discussions are three separate requests: without the
 * first there is no screen to fill, while a failure of the others is shown inside their own tab.
 * BookActions works on the same path, and after a deletion it calls the way back to the shelf and
 * has the list of books fetched again.
 */
import { useState } from 'react';
import { saveFromServer } from '#lib/files/save-from-server.js';
import { sendJson } from '#lib/server/api.js';
import { reloadAnswers, useAnswer, useLastAnswer } from '#lib/server/use-answer.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { Button } from '#lib/ui/button.js';
import { Notice } from '#lib/ui/notice.js';
import { Pager } from '#lib/ui/pager.js';
import { Screen } from '#lib/ui/screen.js';
import { ErrorState, LoadingState } from '#lib/ui/states.js';
import { Tabs } from '#lib/ui/tabs.js';
import type { BookAnswer, BookRecord, DiscussionList, PageList } from '#shared/notebook/book-club.js';
import { textOf } from '#shared/values/unknown-values.js';
import { describeReading, isRecognized, PAGES_SHOWN, pagesPath, pathOfBook } from './book-texts.js';
import { Discussions } from './discussions.js';
import { Journal } from './journal.js';
import { WorldModelTab } from './world-model-tab.js';

const FAILED = { failure: { otherwise: 'Failed to load this book.' } };

export function BookDetail({ id, onBack }: { id: string; onBack: () => void }) {
  const path = pathOfBook(id);
  const book = useAnswer<BookAnswer>(path, FAILED);
  // Counts from 1. Part 2 asks for the pages from offset 500 on, as PAGES_SHOWN is 500.
  const [part, setPart] = useState(1);
  const pages = useAnswer<PageList>(pagesPath(id, part), FAILED);
  // This total feeds the pager: 1201 pages make three parts. It goes through useLastAnswer because
  // `pages.data` can be missing while another part is on its way, and the count would then drop to
  // 0.
  const pageCount = useLastAnswer(pages.data)?.total ?? 0;
  const discussions = useAnswer<DiscussionList>(`${path}/discussions`, FAILED);
  const [tab, setTab] = useState('journal');

  // The return stands below the hooks, since React needs the same ones to run in each render. It
  // applies only without data: if a reload fails later, the book stays and the error appears above
  // the tabs.
  if (!book.data) {
    return (
      <Screen title="Book Club" onBack={onBack} backLabel="Shelf">
        <Missing {...book} />
      </Screen>
    );
  }
  const { book: record, worldModel } = book.data;
  return (
    <Screen
      title={record.title}
      description={
        <>
          <span className="text-ink-soft">{record.author}</span>
          <br />
          {describeReading(record)}
        </>
      }
      onBack={onBack}
      backLabel="Shelf"
      actions={<BookActions path={path} onDeleted={onBack} />}
    >
      {book.error && <Notice tone="bad">{book.error}</Notice>}
      {isRecognized(record) && <RecognitionNote book={record} />}
      <Tabs
        label="About this book"
        current={tab}
        onChange={setTab}
        tabs={[
          {
            id: 'journal',
            label: 'Journal',
            content: (
              <>
                {pages.data ? <Journal bookId={id} pages={pages.data.pages} /> : <Missing {...pages} />}
                <Pager
                  label="the journal"
                  page={part}
                  pageCount={Math.ceil(pageCount / PAGES_SHOWN)}
                  onChange={setPart}
                />
              </>
            ),
          },
          { id: 'world', label: 'World model', content: <WorldModelTab model={worldModel} /> },
          {
            id: 'discussions',
            label: 'Discussions',
            content: discussions.data ? (
              <Discussions path={path} discussions={discussions.data.discussions} />
            ) : (
              <Missing {...discussions} />
            ),
          },
        ]}
      />
    </Screen>
  );
}

/** In place of what is not there: on its way, or not to be had. */
function Missing({ error, reload }: { error: string | null; reload: () => Promise<void> }) {
  return error ? (
    <ErrorState title="This book could not be loaded" message={error} onRetry={reload} />
  ) : (
    <LoadingState />
  );
}

/**
 * Puts the phone's note into a sentence. "a voyage." loses its full stop and is shown as — "a
 * voyage", whereas an empty note leaves out the dash and the quotation marks as well.
 */
function RecognitionNote({ book }: { book: BookRecord }) {
  // The sentence around it has a full stop of its own.
  const note = textOf(book.recognition?.note).trim().replace(/\.$/, '');
  return (
    <Notice tone="info">
      Lumora recognized this work at the outset{note && ` — "${note}"`}. It reads blind anyway.
    </Notice>
  );
}

function BookActions({ path, onDeleted }: { path: string; onDeleted: () => void }) {
  const [isAsking, setIsAsking] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setError);

  async function remove(): Promise<void> {
    // The key 'delete' is the one that isRunning is asked for below, so only the button concerned
    // looks busy.
    const isDeleted = await attempt({ otherwise: 'Delete failed' }, () => sendJson('DELETE', path), 'delete');
    // The question is closed whether or not the deletion worked. The view is left only on success,
    // and without waiting for the shelf's list, which is reloaded in both cases.
    setIsAsking(false);
    if (isDeleted) onDeleted();
    await reloadAnswers('/api/bookclub/books');
  }

  // The file name given here is not always the final one: in the browser test the file arrives as
  // the-sea-road-book-club-export.json.
  const exportBook = () =>
    attempt(
      'Export failed',
      async () => {
        const done = 'The book is saved, with its pages and discussions.';
        await saveFromServer(`${path}/export`, 'book-club-export.json', { done });
      },
      'export',
    );

  // Escape reaches the handler only from a focused element within this block. Cancel therefore
  // takes the focus when the question appears, as the Delete button that had it is gone by then.
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: Escape answers the question that the buttons in it ask
    <div
      className="flex flex-wrap items-center justify-end gap-2"
      onKeyDown={({ key }) => key === 'Escape' && setIsAsking(false)}
    >
      {error && (
        <span role="alert" className="text-bad text-sm">
          {error}
        </span>
      )}
      <Button isBusy={isRunning('export')} onClick={exportBook}>
        Export
      </Button>
      {isAsking ? (
        <>
          <Button look="danger" isBusy={isRunning('delete')} onClick={remove}>
            Delete for good
          </Button>
          <Button autoFocus onClick={() => setIsAsking(false)}>
            Cancel
          </Button>
        </>
      ) : (
        <Button look="quiet" className="hover:text-bad!" onClick={() => setIsAsking(true)}>
          Delete
        </Button>
      )}
    </div>
  );
}
