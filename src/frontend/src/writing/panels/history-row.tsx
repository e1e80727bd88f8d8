/*
 * Draws one entry of the history as a row that unfolds. The closed row has the time, a short
 * description and the button to go back. The details are mounted only while the row is open, and
 * it is there that useVersion asks for the full version with its draft text. Going back, comparing
 * and deleting are left to callbacks from the parent.
 */
import { Bookmark, ChevronRight } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { classNames } from '#lib/ui/class-names.js';
import { ErrorState } from '#lib/ui/states.js';
import { SubjectItem, SubjectName } from '#lib/ui/subject.js';
import { nameModel } from '#lib/words/model-names.js';
import { cutText, shortenText } from '#shared/texts/cut-text.js';
import type { RefinerHistoryEntry } from '#shared/writing/writing-steps.js';
import { usePiece } from '../state/use-writing.js';
import { useVersion } from '../state/versions.js';
import { formatEntryTime } from '../steps/history-entries.js';
import { readSuggestion } from './suggestion-category.js';

const PREVIEW_LENGTH = 1500;
/**
 * Keeps the unfolded row short. The rest is given as a number only.
 */
const LISTED_SUGGESTIONS = 5;

/**
 * HistoryRow itself uses the first four. The last two are passed on to EntryDetail in the rest
 * props.
 */
type HistoryRowProps = {
  entry: RefinerHistoryEntry;
  isLatest: boolean;
  isRestored: boolean;
  onRollBack: () => void;
  /** Shows within the present text what going back would change. */
  onCompare: () => void;
  onDelete: () => void;
};

/** One entry of the revision history, and the way back to it. */
export function HistoryRow({ entry, isLatest, isRestored, onRollBack, ...detail }: HistoryRowProps) {
  // Each row has its own state, so several can be open at the same time.
  const [isOpen, setIsOpen] = useState(false);
  const { isLegacy } = entry;
  // A checkpoint is named by its label, or by a general name if that is empty. A refinement has
  // its assessment instead, and without one the second line is left out.
  const summary = entry.isCheckpoint
    ? entry.checkpointLabel || 'Manual checkpoint'
    : entry.result?.assessment;
  // The wording differs because the two kinds of entry restore different things: a legacy entry
  // its own output, the others the draft from before the refinement. The second label takes over
  // once this entry is the one restored.
  const [label, doneLabel] = isLegacy ? ['Restore', 'Restored ✓'] : ['Rollback to here', 'Rolled back ✓'];
  return (
    <SubjectItem className="border-line border-b py-2 last:border-b-0">
      <div className="flex flex-col items-start gap-1.5">
        <button
          type="button"
          aria-expanded={isOpen}
          onClick={() => setIsOpen(!isOpen)}
          className="flex w-full min-w-0 items-start gap-2 rounded-sm text-left text-sm [&>svg]:mt-0.5 [&>svg]:size-4 [&>svg]:shrink-0"
        >
          <ChevronRight
            aria-hidden
            className={classNames('text-ink-faint transition-transform', isOpen && 'rotate-90')}
          />
          {entry.isCheckpoint && <Bookmark aria-label="Checkpoint" className="text-info" />}
          <span className="min-w-0 flex-1">
            <span className="flex flex-wrap gap-x-2">
              <SubjectName>{formatEntryTime(entry) ?? 'unknown time'}</SubjectName>
              <span className="text-ink-faint">{describeEntry(entry, isLatest)}</span>
            </span>
            {summary && <span className="block truncate text-ink-soft">{summary}</span>}
          </span>
        </button>
        <Button
          size="small"
          className="ml-6"
          title={
            isLegacy
              ? "Legacy entry — restores to this revision's output, not its pre-refine state. Confirmation required."
              : "Roll the draft back to the state captured right before this refine ran. Later refines' cumulative effects also disappear (their history entries stay visible). Confirmation required."
          }
          onClick={onRollBack}
        >
          {isRestored ? doneLabel : label}
        </Button>
      </div>
      {isOpen && <EntryDetail entry={entry} {...detail} />}
    </SubjectItem>
  );
}

/**
 * Parts that do not apply become false or undefined and are filtered out before joining. The
 * latest refinement with one suggestion and no model reads "· latest · 1 suggestion". A checkpoint
 * shows that word in place of a count.
 */
function describeEntry({ isCheckpoint, result, model }: RefinerHistoryEntry, isLatest: boolean): string {
  const count = result?.suggestions?.length ?? 0;
  return [
    isLatest && '· latest',
    isCheckpoint ? '· checkpoint' : `· ${count} suggestion${count === 1 ? '' : 's'}`,
    model && `· ${nameModel(model)}`,
    result?.revisedDraftFallback && '· fallback',
  ]
    .filter(Boolean)
    .join(' ');
}

/**
 * Picked from the props of the row, so the two types cannot drift apart.
 */
type EntryDetailProps = Pick<HistoryRowProps, 'entry' | 'onCompare' | 'onDelete'>;

/**
 * Notes and suggestions come from the entry and are there at once. The preview waits for the
 * version, and an error from loading it appears without hiding the rest.
 */
function EntryDetail({ entry, onCompare, onDelete }: EntryDetailProps) {
  // Only an entry with isSaved set offers deletion.
  const { isCheckpoint, isSaved, editorNotes, result } = entry;
  const { version, error } = useVersion(usePiece().id, entry);
  const { suggestions = [] } = result;
  // With 8 suggestions this is 3 and "…+3 more" is shown. With 4 it is -1, which is why the line
  // below is drawn only above zero.
  const more = suggestions.length - LISTED_SUGGESTIONS;
  return (
    <div className="mt-3 ml-6 flex flex-col items-start gap-3 text-ink-soft text-sm [&>div]:w-full">
      <div className="-ml-2.5 flex gap-1">
        <Button size="small" look="quiet" onClick={onCompare}>
          See it in the text
        </Button>
        {isSaved && (
          <Button size="small" look="quiet" onClick={onDelete}>
            Delete
          </Button>
        )}
      </div>
      {editorNotes?.trim() && (
        <p className="whitespace-pre-wrap break-words">
          <span className="text-ink-faint">Editor notes:</span> {editorNotes}
        </p>
      )}
      {!isCheckpoint && suggestions.length > 0 && (
        <div>
          <p className="text-ink-faint">Suggestions:</p>
          <ul className="break-words">
            {suggestions
              .slice(0, LISTED_SUGGESTIONS)
              .map(readSuggestion)
              .map(({ type, reason, original }, index) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: a list that never changes
                <li key={index}>
                  [{type || 'other'}] {reason || cutText(original, 80) || '(no reason given)'}
                </li>
              ))}
          </ul>
          {more > 0 && <p className="text-ink-faint">…+{more} more</p>}
        </div>
      )}
      {error && <ErrorState message={error} />}
      {version && <Preview isCheckpoint={isCheckpoint} text={version.result.revisedDraft ?? ''} />}
    </div>
  );
}

/**
 * The length in the caption is that of the whole text, even when the preview is cut. A draft of
 * 4000 characters is announced as 4000, though PREVIEW_LENGTH is the limit given for the excerpt.
 * If nothing is left to show, a placeholder takes its place.
 */
function Preview({ isCheckpoint, text }: Pick<RefinerHistoryEntry, 'isCheckpoint'> & { text: string }) {
  return (
    <div>
      <p className="mb-1 text-ink-faint">
        {isCheckpoint ? 'Captured draft preview' : 'Revised draft preview'} ({text.length} chars)
      </p>
      <pre className="max-h-56 overflow-auto whitespace-pre-wrap break-words rounded-md border border-line bg-ground p-3 font-mono text-xs">
        {shortenText(text, PREVIEW_LENGTH) || '(no revised draft)'}
      </pre>
    </div>
  );
}
