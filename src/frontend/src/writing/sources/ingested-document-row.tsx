/*
 * Draws one ingested document as a button over the full width of the row: name and word count, a
 * short summary, then chips for its nature, type and tags. What is missing is left out or
 * replaced, so a sparse entry still gives a row that can be picked.
 */
import { Badge } from '#lib/ui/badge.js';
import type { IngestedDocumentEntry } from '#shared/imports/ingested-documents.js';
import { toPreview, toTypedPreview } from '#shared/markdown/plain-text.js';

/**
 * Limits the tags alone. Nature and type come on top, so a row has up to seven chips.
 */
const SHOWN_TAGS = 5;

type IngestedDocumentRowProps = { document: IngestedDocumentEntry; disabled?: boolean; onPick: () => void };

export function IngestedDocumentRow({ document, disabled, onPick }: IngestedDocumentRowProps) {
  const { title, sourceName, wordCount, userSummary, aiSummary } = document;
  // The user's own summary goes first. The generated one steps in when the user's is missing and
  // also when its preview comes out empty.
  const summary = toTypedPreview(userSummary ?? '') || toPreview(aiSummary ?? '');
  return (
    <li>
      <button
        type="button"
        disabled={disabled}
        onClick={onPick}
        className="flex w-full flex-col gap-1 rounded-md border border-line px-3 py-2.5 text-left text-sm hover:border-line-strong hover:bg-raised disabled:opacity-50"
      >
        <span className="flex items-baseline gap-3">
          <span className="min-w-0 flex-1 truncate font-medium">{title || sourceName || '(untitled)'}</span>
          {wordCount > 0 && (
            <span className="shrink-0 text-ink-faint text-xs">{wordCount.toLocaleString()} words</span>
          )}
        </span>
        {summary && <span className="line-clamp-2 text-ink-soft">{summary}</span>}
        <span className="flex flex-wrap gap-1">
          {listChips(document).map((chip) => (
            <Badge key={chip}>{chip}</Badge>
          ))}
        </span>
      </button>
    </li>
  );
}

function listChips(document: IngestedDocumentEntry): string[] {
  const nature = (document.contentNature ?? '').replace(/_/g, ' ');
  const type = (document.documentType ?? '').replace(/_/g, ' ');
  // The user's tags stand in front, so the generated ones are cut first: of 3 and 4 tags, the
  // user's 3 and 2 generated ones stay.
  const tags = [...(document.userTags ?? []), ...(document.aiGeneratedTags ?? [])].slice(0, SHOWN_TAGS);
  // A nature 'case_study' reads 'Case study'. A type that says the same is dropped here, because
  // the capital letter would hide the match from the Set below.
  const chips = [
    nature.charAt(0).toUpperCase() + nature.slice(1),
    type === nature.toLowerCase() ? '' : type,
    ...tags,
  ];
  // Chips serve as React keys, so they must differ. This comes after the cut, so a repeated tag
  // leaves fewer chips and no later tag moves up.
  return [...new Set(chips.filter(Boolean))];
}
