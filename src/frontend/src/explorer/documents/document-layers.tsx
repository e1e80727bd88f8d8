import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import type { DocumentChunks, IngestedDocumentEntry } from '../../../../shared/ingested-documents.js';
import { sendJson } from '../../lib/api.js';
import { ErrorState, LoadingState } from '../../lib/ui/states.js';
import { answers } from '../../lib/use-answer.js';
import { ContentFindBar } from '../find/content-find-bar.js';
import { listFindMarks } from '../find/find-matches.js';
import { DocumentChunkCard, layerText } from './document-chunk-card.js';

/** The summaries of a document, then the document itself. */
export function DocumentLayers({ document }: { document: IngestedDocumentEntry }) {
  const { sourceName } = document;
  const { data, error, refetch } = useQuery(
    {
      queryKey: ['/api/get-document-chunks', sourceName],
      queryFn: () => sendJson<DocumentChunks>('POST', '/api/get-document-chunks', { sourceName }),
    },
    answers,
  );
  const [find, setFind] = useState({ term: '', current: 0 });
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

  const texts = data.chunks.map(layerText);
  let marksBefore = 0;
  return (
    <div className="flex flex-col gap-4 p-6">
      <h2 className="break-words font-semibold text-base">{sourceName}</h2>
      <div className="-mx-2 sticky top-0 z-10 rounded-md border border-line bg-panel p-1">
        <ContentFindBar content={texts.join('\n')} onFind={(term, current) => setFind({ term, current })} />
      </div>
      {data.chunks.map((chunk, index) => {
        const currentMatch = find.current - marksBefore;
        marksBefore += listFindMarks(texts[index]!, find.term).length;
        return (
          <DocumentChunkCard
            key={chunk.id}
            {...{ chunk, document, index, currentMatch }}
            findTerm={find.term}
          />
        );
      })}
    </div>
  );
}
