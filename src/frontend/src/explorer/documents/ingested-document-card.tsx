import { FileText } from 'lucide-react';
import { shortenText } from '../../../../shared/cut-text.js';
import type { IngestedDocumentEntry } from '../../../../shared/ingested-documents.js';
import { classNames } from '../../lib/class-names.js';
import { toPlainText } from '../../lib/markdown/plain-text.js';
import { Badge } from '../../lib/ui/badge.js';

const PREVIEW_LENGTH = 120;
const MAX_TAGS = 3;

type IngestedDocumentCardProps = {
  /** Older entries lack some of it. */
  document: Partial<IngestedDocumentEntry>;
  isSelected: boolean;
  onSelect: () => void;
};

export function IngestedDocumentCard({ document, isSelected, onSelect }: IngestedDocumentCardProps) {
  const {
    sourceName,
    title,
    userSummary,
    aiSummary,
    documentType,
    wordCount,
    aiGeneratedTags = [],
  } = document;
  const summary = userSummary || aiSummary;
  const year = yearOf(document.originalTimestamp);
  return (
    <li
      className={classNames(
        'relative border-line border-b px-4 py-3 [contain-intrinsic-size:auto_7rem] [content-visibility:auto]',
        isSelected
          ? 'bg-raised before:absolute before:inset-y-0 before:left-0 before:w-0.5 before:bg-sun'
          : 'hover:bg-raised/60',
      )}
    >
      <button
        type="button"
        aria-current={isSelected || undefined}
        title={summary ? undefined : 'No description available'}
        onClick={onSelect}
        className="w-full break-words text-left font-medium text-sm outline-none after:absolute after:inset-0 focus-visible:after:outline-2 focus-visible:after:outline-sun focus-visible:after:-outline-offset-2"
      >
        {sourceName || title || 'Untitled Document'}
      </button>
      {summary && (
        <p className="mt-0.5 break-words text-ink-soft text-sm">
          {shortenText(toPlainText(summary), PREVIEW_LENGTH, '...')}
        </p>
      )}
      <p className="mt-1.5 flex flex-wrap items-center gap-x-3 gap-y-1 text-ink-faint text-xs">
        <span className="flex items-center gap-1">
          <FileText aria-hidden className="size-3.5" /> {documentType || 'document'}
        </span>
        {wordCount ? <span>{wordCount.toLocaleString()} words</span> : null}
        {year && <span>{year}</span>}
      </p>
      {aiGeneratedTags.length > 0 && (
        <p className="mt-1.5 flex flex-wrap gap-1">
          {aiGeneratedTags.slice(0, MAX_TAGS).map((tag) => (
            <Badge key={tag}>{tag}</Badge>
          ))}
          {aiGeneratedTags.length > MAX_TAGS && (
            <span className="text-ink-faint text-xs leading-5">
              +{aiGeneratedTags.length - MAX_TAGS} more
            </span>
          )}
        </p>
      )}
    </li>
  );
}

/** Empty for what is no time. */
export function yearOf(time: string | null | undefined): string {
  const year = new Date(time || Number.NaN).getFullYear();
  return Number.isNaN(year) ? '' : String(year);
}
