import { useState } from 'react';
import type { BookAnswer, BookRecord, DiscussionList, PageList } from '../../../shared/book-club.js';
import { textOf } from '../../../shared/unknown-values.js';
import { sendJson } from '../lib/api.js';
import { explainFailure } from '../lib/explain-failure.js';
import { saveFromServer } from '../lib/save-from-server.js';
import { Button } from '../lib/ui/button.js';
import { Notice } from '../lib/ui/notice.js';
import { Screen } from '../lib/ui/screen.js';
import { ErrorState, LoadingState } from '../lib/ui/states.js';
import { Tabs } from '../lib/ui/tabs.js';
import { reloadAnswers, useAnswer } from '../lib/use-answer.js';
import { describeReading, isRecognized } from './book-texts.js';
import { Discussions } from './discussions.js';
import { Journal } from './journal.js';
import { WorldModelTab } from './world-model-tab.js';

const explain = (error: Error) => explainFailure(error, 'Failed to load this book.');

export function BookDetail({ id, onBack }: { id: string; onBack: () => void }) {
  const path = `/api/bookclub/books/${encodeURIComponent(id)}`;
  const book = useAnswer<BookAnswer>(path, { explain });
  const pages = useAnswer<PageList>(`${path}/pages?limit=500`, { explain });
  const discussions = useAnswer<DiscussionList>(`${path}/discussions`, { explain });
  const [tab, setTab] = useState('journal');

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
            content: pages.data ? <Journal path={path} pages={pages.data.pages} /> : <Missing {...pages} />,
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

function RecognitionNote({ book }: { book: BookRecord }) {
  const note = textOf(book.recognition?.note);
  return (
    <Notice tone="warning">
      Lumora recognized this work at the outset{note && ` — "${note}"`}. It reads blind anyway.
    </Notice>
  );
}

function BookActions({ path, onDeleted }: { path: string; onDeleted: () => void }) {
  const [isAsking, setIsAsking] = useState(false);
  const [error, setError] = useState<string | null>(null);

  async function remove(): Promise<void> {
    setError(null);
    try {
      await sendJson('DELETE', path);
    } catch (failure) {
      setError(explainFailure(failure, 'Delete failed'));
      setIsAsking(false);
      return;
    }
    onDeleted();
    await reloadAnswers('/api/bookclub/books');
  }

  async function exportBook(): Promise<void> {
    setError(null);
    try {
      await saveFromServer(`${path}/export`, 'book-club-export.json');
    } catch (failure) {
      setError(explainFailure(failure, 'Export failed'));
    }
  }

  return (
    <div className="flex flex-wrap items-center justify-end gap-2">
      {error && (
        <span role="alert" className="text-bad text-sm">
          {error}
        </span>
      )}
      <Button onClick={exportBook}>Export</Button>
      {isAsking ? (
        <>
          <Button look="danger" onClick={remove}>
            Delete for good
          </Button>
          <Button onClick={() => setIsAsking(false)}>Cancel</Button>
        </>
      ) : (
        <Button look="danger" onClick={() => setIsAsking(true)}>
          Delete
        </Button>
      )}
    </div>
  );
}
