import { useQuery } from '@tanstack/react-query';
import { Pencil, Trash2 } from 'lucide-react';
import { memo, useState } from 'react';
import { sendJson } from '#lib/server/api.js';
import { answers } from '#lib/server/use-answer.js';
import { IconButton } from '#lib/ui/button.js';
import { NameField } from '#lib/ui/name-field.js';
import { ErrorState, LoadingState } from '#lib/ui/states.js';
import { formatDay } from '#lib/words/format-times.js';
import { joinFacts } from '#lib/words/join-facts.js';
import type { DocumentChunks, IngestedDocumentEntry } from '#shared/imports/ingested-documents.js';
import { listFindMarks } from '../find/find-matches.js';
import { pickTerm } from '../reader/pick-term.js';
import { ReaderFrame } from '../reader/reader-frame.js';
import { deleteDocument, renameDocument } from './change-documents.js';
import { factsOf, NO_NOTE, nameDocument } from './describe-document.js';
import { DocumentChunkCard, plainLayerText } from './document-chunk-card.js';

type DocumentLayersProps = {
  document: IngestedDocumentEntry;
  /** What it was found by. */
  query: string;
  /** Where it is not the only thing to read. */
  onClose?: () => void;
  /** Looks for whatever else has a theme. */
  onTheme: (theme: string) => void;
};

/** The summaries of a document, then the document itself. Whoever types beside a long one must not wait for it. */
export const DocumentLayers = memo(function DocumentLayers({
  document,
  query,
  onClose,
  onTheme,
}: DocumentLayersProps) {
  const { id, sourceName, ingestedAt } = document;
  const [isRenamed, setIsRenamed] = useState(false);
  const { data, error, refetch } = useQuery(
    {
      queryKey: ['/api/get-document-chunks', sourceName],
      queryFn: () => sendJson<DocumentChunks>('POST', '/api/get-document-chunks', { sourceName }),
    },
    answers,
  );
  if (!data) {
    return error ? (
      <ErrorState
        title="This document could not be loaded"
        message={error.message}
        onRetry={() => void refetch()}
      />
    ) : (
      <LoadingState />
    );
  }

  // Another one may bear the same name.
  const own = data.chunks.filter((chunk) => chunk.id.startsWith(id));
  const chunks = (own.length > 0 ? own : data.chunks).filter(
    ({ type, fullContent }) => type !== 'document_summary' || fullContent !== NO_NOTE,
  );
  const texts = chunks.map((chunk) => plainLayerText(chunk, document));
  const content = texts.join('\n');
  return (
    <ReaderFrame
      title={
        isRenamed ? (
          <NameField
            label="Name of the document"
            start={nameDocument(document)}
            onCommit={async (name) => {
              await renameDocument(document, name);
              setIsRenamed(false);
            }}
            onCancel={() => setIsRenamed(false)}
          />
        ) : (
          <span title={sourceName}>{nameDocument(document)}</span>
        )
      }
      facts={joinFacts(factsOf(document), ingestedAt && `added ${formatDay(ingestedAt)}`)}
      content={content}
      initialQuery={pickTerm(content, query)}
      actions={
        <>
          <IconButton label="Rename" size="small" onClick={() => setIsRenamed(true)}>
            <Pencil />
          </IconButton>
          <IconButton label="Delete this document" size="small" onClick={() => deleteDocument(document)}>
            <Trash2 />
          </IconButton>
        </>
      }
      onClose={onClose}
    >
      {(findTerm, current) => {
        let marksBefore = 0;
        return (
          <div className="flex max-w-3xl flex-col gap-6">
            {chunks.map((chunk, index) => {
              const currentMatch = current - marksBefore;
              marksBefore += listFindMarks(texts[index]!, findTerm).length;
              return (
                <DocumentChunkCard
                  key={chunk.id}
                  {...{ chunk, document, index, currentMatch, findTerm, onTheme }}
                />
              );
            })}
          </div>
        );
      }}
    </ReaderFrame>
  );
});
