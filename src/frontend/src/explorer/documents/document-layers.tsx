import { useQuery } from '@tanstack/react-query';
import type { DocumentChunks, IngestedDocumentEntry } from '../../../../shared/ingested-documents.js';
import { sendJson } from '../../lib/api.js';
import { ErrorState, LoadingState } from '../../lib/ui/states.js';
import { answers } from '../../lib/use-answer.js';
import { listFindMarks } from '../find/find-matches.js';
import { ReaderFrame } from '../reader/reader-frame.js';
import { DocumentChunkCard, plainLayerText } from './document-chunk-card.js';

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

  const texts = data.chunks.map((chunk) => plainLayerText(chunk, document));
  return (
    <ReaderFrame title={sourceName} content={texts.join('\n')}>
      {(findTerm, current) => {
        let marksBefore = 0;
        return (
          <div className="flex max-w-3xl flex-col gap-4">
            {data.chunks.map((chunk, index) => {
              const currentMatch = current - marksBefore;
              marksBefore += listFindMarks(texts[index]!, findTerm).length;
              return (
                <DocumentChunkCard key={chunk.id} {...{ chunk, document, index, currentMatch, findTerm }} />
              );
            })}
          </div>
        );
      }}
    </ReaderFrame>
  );
}
