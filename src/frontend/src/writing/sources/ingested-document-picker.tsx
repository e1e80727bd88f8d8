/*
 * Shows the ingested documents in a dialog, newest first, with a field that filters them by their
 * names and tags. The list is requested once and filtered here in the browser, so typing sends
 * nothing to the server. A click on a row hands the whole entry to onPick; closing the dialog is
 * left to the owner.
 */
import { useState } from 'react';
import { useAnswer } from '#lib/server/use-answer.js';
import { Dialog } from '#lib/ui/dialog.js';
import { SearchField } from '#lib/ui/search-field.js';
import { EmptyState, ErrorState, LoadingState } from '#lib/ui/states.js';
import type { IngestedDocumentEntry, IngestedDocumentsList } from '#shared/imports/ingested-documents.js';
import { createTextFilter } from '#shared/texts/fold-text.js';
import { IngestedDocumentRow } from './ingested-document-row.js';

type IngestedDocumentPickerProps = {
  open: boolean;
  /** The document that was picked is being read. */
  isBusy?: boolean;
  onClose: () => void;
  onPick: (document: IngestedDocumentEntry) => void;
  title?: string;
};

/** Lets the user choose one of the documents that they have added to their memory. */
export function IngestedDocumentPicker({
  open,
  onClose,
  title = 'Pick an ingested document to add as a source',
  ...list
}: IngestedDocumentPickerProps) {
  return (
    <Dialog isOpen={open} title={title} onClose={onClose}>
      <DocumentChoice {...list} />
    </Dialog>
  );
}

/**
 * Goes through its states in order: loading, failed, no documents, then the list. The hooks stand
 * before the first return because React needs them to run in the same order at each rendering.
 */
function DocumentChoice({ isBusy, onPick }: Pick<IngestedDocumentPickerProps, 'isBusy' | 'onPick'>) {
  const { data, error, isLoading, reload } = useAnswer<IngestedDocumentsList>('/api/list-ingested-documents');
  const [filter, setFilter] = useState('');
  if (isLoading) return <LoadingState label="Loading your ingested documents…" />;
  if (error)
    return (
      <ErrorState
        title="Your documents could not be loaded"
        message={error || 'Failed to load ingested documents'}
        onRetry={reload}
      />
    );

  // An answer without documents is treated like an empty list.
  const documents = sortNewestFirst(data?.documents ?? []);
  // Asked of the full list, before the filter. Having no documents leads to a hint on how to add
  // some, while a filter without a match keeps the search field on screen so that it can be
  // changed.
  if (documents.length === 0) {
    return (
      <EmptyState
        title="No ingested documents yet."
        hint="Go to Library → Importers to ingest documents (PDFs, Word docs, markdown, plain text). Once ingested, they'll show up here as picker entries."
      />
    );
  }
  const query = filter.trim();
  const isFound = createTextFilter(query);
  // Filtering keeps the order, so the matches are still newest first. A document's names are
  // passed as separate arguments and not joined into one text.
  const shown = documents.filter((document) => isFound(...listNames(document)));
  return (
    <div className="flex flex-col gap-3 pb-5">
      <SearchField
        label="Filter documents"
        placeholder="Filter by title, tag, or type…"
        value={filter}
        onChange={setFilter}
      />
      {shown.length === 0 ? (
        <p className="py-8 text-center text-ink-soft text-sm">No documents match "{query}".</p>
      ) : (
        <ul className="flex max-h-[50vh] flex-col gap-1 overflow-y-auto">
          {shown.map((document) => (
            <IngestedDocumentRow
              key={document.id}
              document={document}
              disabled={isBusy}
              onPick={() => onPick(document)}
            />
          ))}
        </ul>
      )}
      <p className="text-ink-faint text-xs">
        {shown.length} of {documents.length} document{documents.length === 1 ? '' : 's'} shown · Newest first
        · Content capped at 100k chars
      </p>
    </div>
  );
}

/**
 * A document without a time counts as '' and so comes after those that have one. toSorted leaves
 * the array of the answer as it is, which matters because other renderings read the same one.
 */
function sortNewestFirst(documents: IngestedDocumentEntry[]): IngestedDocumentEntry[] {
  return documents.toSorted((one, other) => (other.ingestedAt ?? '').localeCompare(one.ingestedAt ?? ''));
}

/**
 * The texts a document can be found by. Absent tags become empty lists, since spreading undefined
 * into an array would throw; the single fields may stay undefined, as the return type says.
 */
function listNames(document: IngestedDocumentEntry): (string | undefined)[] {
  const { title, sourceName, documentType, contentNature, userTags = [], aiGeneratedTags = [] } = document;
  return [title, sourceName, documentType, contentNature, ...userTags, ...aiGeneratedTags];
}
