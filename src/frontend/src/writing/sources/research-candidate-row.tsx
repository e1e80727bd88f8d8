/*
 * Shows one page that the search has found: its linked title, where it came from, why it was
 * suggested and a button to add it. Whether it has been added is worked out from the sources of
 * the open piece, and whether it is being added comes from the owner.
 */
import { Button } from '#lib/ui/button.js';
import { SubjectItem, SubjectName } from '#lib/ui/subject.js';
import type { ResearchCandidate } from '#shared/writing/writing-sources.js';
import { usePiece } from '../state/use-writing.js';

type ResearchCandidateRowProps = { candidate: ResearchCandidate; isAdding: boolean; onAdd: () => void };

export function ResearchCandidateRow({ candidate, isAdding, onAdd }: ResearchCandidateRowProps) {
  const { title, url, host, query, rationale, snippet } = candidate;
  // Derived at each rendering and stored nowhere, so the button follows the sources: it locks once
  // the page is among them and is free again when that source is gone. Case is ignored in the
  // whole address. Sources without an address, such as pasted text, match nothing.
  const isAdded = usePiece().sources.some(({ sourceUrl }) => sourceUrl?.toLowerCase() === url.toLowerCase());
  return (
    <SubjectItem className="flex flex-col gap-1 border-line border-b py-3 text-sm last:border-b-0">
      <a
        href={url}
        title={url}
        target="_blank"
        rel="noopener noreferrer"
        className="break-words font-medium hover:underline"
      >
        <SubjectName>{title || url}</SubjectName>
      </a>
      <p className="break-words text-ink-faint text-xs">
        {host}
        {query && <em> · from query: "{query}"</em>}
      </p>
      {rationale && <p className="break-words text-ink-soft italic">{rationale}</p>}
      {snippet && <p className="line-clamp-3 break-words text-ink-soft">{snippet}</p>}
      <Button
        size="small"
        className="mt-1 self-start"
        isBusy={isAdding}
        disabled={isAdded}
        title={isAdded ? 'Already added' : "Fetch the page and add to this piece's sources"}
        onClick={onAdd}
      >
        {isAdded ? '✓ Added' : isAdding ? 'Adding…' : '+ Add as source'}
      </Button>
    </SubjectItem>
  );
}
