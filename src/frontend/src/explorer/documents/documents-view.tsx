import { FileText } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useAnswer, useLastAnswer } from '#lib/server/use-answer.js';
import { ListDetail } from '#lib/ui/list/list-detail.js';
import { useChosen } from '#lib/ui/list/use-chosen.js';
import { Screen } from '#lib/ui/screen.js';
import { EmptyState, ErrorState, LoadingState } from '#lib/ui/states.js';
import { useSettled } from '#lib/work/use-settled.js';
import type { IngestedDocumentsList } from '#shared/imports/ingested-documents.js';
import { AddDocuments } from './add-documents.js';
import { useAskedDocument } from './asked-document.js';
import { DOCUMENTS_PATH } from './change-documents.js';
import { DocumentLayers } from './document-layers.js';
import { DocumentList } from './document-list.js';

/** The documents that the user has added, with what is known of each. */
export function DocumentsView() {
  const { data: all, error, reload } = useAnswer<IngestedDocumentsList>(DOCUMENTS_PATH);
  const [query, setQuery] = useState('');
  const wanted = useSettled(query).trim();
  const search = useAnswer<IngestedDocumentsList>(
    wanted ? `${DOCUMENTS_PATH}?${new URLSearchParams({ q: wanted })}` : null,
  );
  const found = useLastAnswer(search.data);
  // What was added last is what one comes for.
  const documents = (wanted && found ? found.documents : all?.documents.toReversed()) ?? [];
  const open = useChosen(documents, ({ id }) => id);
  const { choose } = open;
  const [asked] = useState(() => useAskedDocument.getState());
  useEffect(() => useAskedDocument.setState({ sourceName: null, words: '' }), []);
  const askedId = all?.documents.find(({ sourceName }) => sourceName === asked.sourceName)?.id;
  useEffect(() => {
    if (askedId) choose(askedId);
  }, [askedId, choose]);
  const selected = open.shown;
  const showNewest = () => {
    setQuery('');
    open.chooseFirst();
  };
  return (
    <Screen
      title="Documents"
      answers={[{ data: all, error, reload }]}
      description="What you have given Kestrelbay to read: papers, letters and other files."
      actions={all && all.documents.length > 0 && <AddDocuments onAdded={showNewest} />}
      isFilled
    >
      {!all &&
        (error ? (
          <ErrorState title="Your documents could not be loaded" message={error} onRetry={reload} />
        ) : (
          <LoadingState />
        ))}
      {all?.documents.length === 0 && (
        <EmptyState
          icon={<FileText />}
          title="No documents yet"
          hint="Add PDFs, Word files and texts: you can read and search them here, and every model can be asked about them."
          action={<AddDocuments isFirst onAdded={showNewest} />}
        />
      )}
      {all && all.documents.length > 0 && (
        <ListDetail
          name="documents"
          label="Documents"
          list={
            <DocumentList
              documents={documents}
              query={query}
              onQuery={setQuery}
              selected={selected}
              onSelect={({ id }) => open.choose(id)}
            />
          }
          openKey={selected?.id ?? null}
          isUnasked={open.isUnasked}
          onClose={open.close}
          detail={
            selected ? (
              <DocumentLayers
                key={selected.id}
                document={selected}
                query={wanted || (selected.id === askedId ? asked.words : '')}
                onTheme={setQuery}
              />
            ) : (
              documents.length > 0 && (
                <EmptyState title="Choose a document" hint="Its summaries and its text show here." />
              )
            )
          }
        />
      )}
    </Screen>
  );
}
