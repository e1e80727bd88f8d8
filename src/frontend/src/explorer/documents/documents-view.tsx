import { FileText } from 'lucide-react';
import { useEffect, useState } from 'react';
import type { IngestedDocumentEntry, IngestedDocumentsList } from '../../../../shared/ingested-documents.js';
import { useChosenTab } from '../../imports/chosen-tab.js';
import { openView } from '../../lib/navigation.js';
import { Button } from '../../lib/ui/button.js';
import { ListDetail } from '../../lib/ui/list/list-detail.js';
import { Screen } from '../../lib/ui/screen.js';
import { EmptyState, ErrorState, LoadingState } from '../../lib/ui/states.js';
import { useAnswer } from '../../lib/use-answer.js';
import { useAskedDocument } from './asked-document.js';
import { DocumentLayers } from './document-layers.js';
import { IngestedDocumentCard } from './ingested-document-card.js';

/** The documents that the user has added, with what is known of each. */
export function DocumentsView() {
  const { data, error, reload } = useAnswer<IngestedDocumentsList>('/api/list-ingested-documents');
  const [chosen, setChosen] = useState<IngestedDocumentEntry | null>(null);
  const [isListOnly, setIsListOnly] = useState(false);
  const documents = data?.documents ?? [];
  const [askedName] = useState(() => useAskedDocument.getState().sourceName);
  useEffect(() => useAskedDocument.setState({ sourceName: null }), []);
  const asked = documents.find(({ sourceName }) => sourceName === askedName);
  const selected = chosen ?? (isListOnly ? null : (asked ?? documents[0] ?? null));
  return (
    <Screen
      title="Documents"
      description="What you have given Kestrelbay to read: papers, stories and other files."
      actions={documents.length > 0 && <Button onClick={openImport}>Import documents</Button>}
      isFilled
    >
      {!data &&
        (error ? (
          <ErrorState title="Your documents could not be loaded" message={error} onRetry={reload} />
        ) : (
          <LoadingState />
        ))}
      {data && documents.length === 0 && (
        <EmptyState
          icon={<FileText />}
          title="No documents yet"
          hint="PDFs, Word files and texts that you import will be found here."
          action={
            <Button look="primary" onClick={openImport}>
              Import documents
            </Button>
          }
        />
      )}
      {documents.length > 0 && (
        <ListDetail
          name="documents"
          label="Documents"
          list={
            <ul
              data-rows
              tabIndex={-1}
              aria-label="Documents"
              className="min-h-0 flex-1 overflow-y-auto outline-none"
            >
              {documents.map((document) => (
                <IngestedDocumentCard
                  key={document.id}
                  document={document}
                  isSelected={document.sourceName === selected?.sourceName}
                  onSelect={() => setChosen(document)}
                />
              ))}
            </ul>
          }
          openKey={selected?.id ?? null}
          isUnasked={!chosen && !asked}
          onClose={() => {
            setChosen(null);
            setIsListOnly(true);
          }}
          detail={
            selected ? (
              <DocumentLayers key={selected.sourceName} document={selected} />
            ) : (
              <EmptyState title="Choose a document" hint="Its summaries and its text show here." />
            )
          }
        />
      )}
    </Screen>
  );
}

function openImport(): void {
  useChosenTab.setState({ tab: 'documents' });
  openView('ingestion');
}
