import type { ReactNode } from 'react';
import { countOf } from '#lib/words/count-of.js';
import type { DocumentChunkItem, IngestedDocumentEntry } from '#shared/imports/ingested-documents.js';
import { toPlainText } from '#shared/markdown/plain-text.js';
import { highlightFindMatches } from '../find/highlight-find-matches.js';
import { RecordText } from '../reader/record-text.js';
import { isMarkdownFile, yearOf } from './describe-document.js';
import { Theme } from './theme.js';

/** Other versions store parts of a document as layers of their own. */
type Layer = Omit<Partial<DocumentChunkItem>, 'type' | 'metadata'> & {
  type?: string;
  chunkIndex?: number;
  metadata?: Partial<DocumentChunkItem['metadata']>;
};

type DocumentChunkCardProps = {
  chunk: Layer;
  document: Partial<IngestedDocumentEntry>;
  /** The place of the chunk among the layers of its document. */
  index: number;
  findTerm: string;
  currentMatch: number;
  onTheme: (theme: string) => void;
};

function layerText({ type, contentSnippet, fullContent }: Layer): string {
  if (type === 'document_summary') return contentSnippet || 'No summary available';
  if (type === 'document_ai_summary') return fullContent || contentSnippet || 'No AI analysis available';
  if (type === 'document_original') return fullContent || 'Original document content not available';
  return fullContent || contentSnippet || 'No content available';
}

/** The text as it is read, in which words are looked for. */
export function plainLayerText(layer: Layer, document: DocumentChunkCardProps['document']): string {
  const text = layerText(layer);
  return isFormatted(layer, document) ? toPlainText(text) : text;
}

/** Models write Markdown. */
function isFormatted({ type }: Layer, { sourceName = '' }: DocumentChunkCardProps['document']): boolean {
  return type === 'document_ai_summary' || isMarkdownFile(sourceName);
}

export function DocumentChunkCard({
  chunk,
  document,
  index,
  findTerm,
  currentMatch,
  onTheme,
}: DocumentChunkCardProps) {
  const written = layerText(chunk);
  const text = isFormatted(chunk, document) ? (
    <RecordText text={written} findTerm={findTerm} currentMatch={currentMatch} />
  ) : (
    <p className="whitespace-pre-wrap break-words">{highlightFindMatches(written, findTerm, currentMatch)}</p>
  );
  switch (chunk.type) {
    case 'document_summary':
      return (
        <Summary title="Document Summary (User Notes)">
          <div className="italic">{text}</div>
        </Summary>
      );
    case 'document_ai_summary':
      return (
        <Summary title="AI Literary Analysis">
          {text}
          <Themes tags={chunk.tags ?? []} onTheme={onTheme} />
        </Summary>
      );
    case 'document_original':
      return <Original chunk={chunk} document={document} text={text} />;
    default:
      return <Summary title={`Chunk ${chunk.chunkIndex ?? index + 1}`}>{text}</Summary>;
  }
}

/** What was written about the document stands apart from it. */
function Summary({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section aria-label={title} className="border-line-strong border-l-2 pl-4 text-ink-soft">
      <h3 className="mb-1 text-ink-faint text-xs">{title}</h3>
      {children}
    </section>
  );
}

function Themes({ tags, onTheme }: { tags: string[] } & Pick<DocumentChunkCardProps, 'onTheme'>) {
  if (tags.length === 0) return null;
  return (
    <div className="mt-3 flex flex-wrap items-center gap-1.5">
      <span className="text-ink-faint text-xs">Generated Themes:</span>
      {tags.map((tag) => (
        <Theme key={tag} name={tag} onChoose={onTheme} />
      ))}
    </div>
  );
}

type OriginalProps = Pick<DocumentChunkCardProps, 'chunk' | 'document'> & { text: ReactNode };

function Original({ chunk: { metadata }, document, text }: OriginalProps) {
  const wordCount = metadata?.wordCount ?? document.wordCount ?? 0;
  const fileName = metadata?.safeFilename || document.safeFilename || 'unknown';
  const year = yearOf(document);
  return (
    <section>
      <header className="mb-4 flex flex-wrap items-baseline gap-x-3 text-ink-faint text-xs">
        <h3 className="font-medium text-ink text-sm">Complete Document ({countOf(wordCount, 'word')})</h3>
        {document.contentNature && <span>{document.contentNature}</span>}
        {year && <span>Written {year}</span>}
      </header>
      <div className="text-base leading-relaxed">{text}</div>
      <footer className="mt-6 break-words border-line border-t pt-2 text-ink-faint text-xs">
        <p>Stored as: {fileName}.json</p>
        <p>This is the text of your file. The file itself stays where you have it.</p>
      </footer>
    </section>
  );
}
