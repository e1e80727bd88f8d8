import type { ReactNode } from 'react';
import type { DocumentChunkItem, IngestedDocumentEntry } from '../../../../shared/ingested-documents.js';
import { Badge } from '../../lib/ui/badge.js';
import { Card } from '../../lib/ui/card.js';
import { highlightFindMatches } from '../find/highlight-find-matches.js';
import { yearOf } from './ingested-document-card.js';

/** Other versions store parts of a document as layers of their own. */
type Layer = Omit<Partial<DocumentChunkItem>, 'type' | 'metadata'> & {
  type?: string;
  chunkIndex?: number;
  metadata?: Partial<DocumentChunkItem['metadata']>;
};

type DocumentChunkCardProps = {
  chunk: Layer;
  document: Partial<IngestedDocumentEntry>;
  /** Its place among the layers. */
  index: number;
  findTerm: string;
  currentMatch: number;
};

/** The text that a layer shows. */
export function layerText({ type, contentSnippet, fullContent }: Layer): string {
  if (type === 'document_summary') return contentSnippet || 'No summary available';
  if (type === 'document_ai_summary') return fullContent || contentSnippet || 'No AI analysis available';
  if (type === 'document_original') return fullContent || 'Original document content not available';
  return fullContent || contentSnippet || 'No content available';
}

export function DocumentChunkCard({
  chunk,
  document,
  index,
  findTerm,
  currentMatch,
}: DocumentChunkCardProps) {
  const text = highlightFindMatches(layerText(chunk), findTerm, currentMatch);
  switch (chunk.type) {
    case 'document_summary':
      return (
        <Card title="Document Summary (User Notes)">
          <LayerBody>
            <em>{text}</em>
          </LayerBody>
        </Card>
      );
    case 'document_ai_summary':
      return (
        <Card title="AI Literary Analysis">
          <LayerBody>{text}</LayerBody>
          <Themes tags={chunk.tags ?? []} />
        </Card>
      );
    case 'document_original':
      return <Original chunk={chunk} document={document} text={text} />;
    default:
      return (
        <Card title={`Chunk ${chunk.chunkIndex ?? index + 1}`}>
          <LayerBody>{text}</LayerBody>
        </Card>
      );
  }
}

function LayerBody({ children }: { children: ReactNode }) {
  return <p className="whitespace-pre-wrap break-words">{children}</p>;
}

function Themes({ tags }: { tags: string[] }) {
  if (tags.length === 0) return null;
  return (
    <div className="mt-4 flex flex-wrap items-center gap-1.5">
      <span className="text-ink-faint text-xs">Generated Themes:</span>
      {tags.map((tag) => (
        <Badge key={tag}>{tag}</Badge>
      ))}
    </div>
  );
}

type OriginalProps = Pick<DocumentChunkCardProps, 'chunk' | 'document'> & { text: ReactNode };

function Original({ chunk: { metadata }, document, text }: OriginalProps) {
  const wordCount = metadata?.wordCount ?? document.wordCount ?? 0;
  const fileName = metadata?.safeFilename || document.safeFilename || 'unknown';
  const year = yearOf(document.originalTimestamp);
  return (
    <Card title={`Complete Document (${wordCount} words)`}>
      <p className="mb-3 flex flex-wrap gap-x-3 text-ink-faint text-xs">
        {document.contentNature && <span>{document.contentNature}</span>}
        {year && <span>Written {year}</span>}
        <span>{fileName.split('-')[0]}</span>
      </p>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: long texts are scrolled with the keyboard too */}
      <div tabIndex={0} className="max-h-[60vh] overflow-y-auto rounded-md bg-ground px-4 py-3">
        <LayerBody>{text}</LayerBody>
      </div>
      <p className="mt-3 text-ink-faint text-xs">Stored as: {fileName}.json</p>
    </Card>
  );
}
