import { useAnswer } from '#lib/server/use-answer.js';
import { EmptyState, ErrorState, LoadingState } from '#lib/ui/states.js';
import type { IngestedDocumentsList } from '#shared/imports/ingested-documents.js';
import type { MemoryRecord } from '#shared/memory/memory-search.js';
import { DOCUMENTS_PATH } from './change-documents.js';
import { DocumentLayers } from './document-layers.js';

type FoundDocumentProps = {
  record: MemoryRecord;
  query: string;
  onTheme: (theme: string) => void;
  onClose: () => void;
};

/** A document that the search has found, with all of its text. */
export function FoundDocument({ record, query, onTheme, onClose }: FoundDocumentProps) {
  const { data, error, reload } = useAnswer<IngestedDocumentsList>(DOCUMENTS_PATH);
  if (!data) {
    return error ? (
      <ErrorState title="This document could not be opened" message={error} onRetry={reload} />
    ) : (
      <LoadingState />
    );
  }
  const document = data.documents.find(({ id }) => id === record.data?.documentId);
  if (!document) return <EmptyState title="This document is gone" />;
  return <DocumentLayers key={document.id} {...{ document, query, onTheme, onClose }} />;
}
