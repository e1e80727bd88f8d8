/*
 * Draws one search result: a button with heading and excerpt, and below it the type, the source
 * and a way to open the record. The large button only reports the record to `onSelect`; opening is
 * left to the small one. `wanted` runs through all of it: it picks the excerpt, marks the words
 * and tells which texts of a conversation are meant. Memos also get a list of their sources, which
 * report to the same `onSelect`.
 */
import { Button } from '#lib/ui/button.js';
import { classNames } from '#lib/ui/class-names.js';
import { markWords } from '#lib/words/mark-words.js';
import { nameConversation } from '#shared/memory/conversation-title.js';
import type { MemoryRecord } from '#shared/memory/memory-search.js';
import { useProjects } from '../../projects/project-list.js';
import { conversationOf } from '../conversations/open-conversation.js';
import { MemoryTypeBadge } from '../records/memory-type-badge.js';
import { openConversationOf, openerOf } from '../records/open-record.js';
import { titleOf } from '../records/readable-record.js';
import { timeOfRecord } from '../records/time-of-record.js';
import { MemoSources } from './memo-sources.js';
import { excerptOf, headingOf } from './result-text.js';

const MEMO_TYPES = ['memo', 'consolidation_memo'];

type SearchResultCardProps = {
  record: MemoryRecord;
  /** What was looked for, and what finds it. */
  words: string;
  /**
   * With null, no text counts as meant and the excerpt has no word to be cut around.
   */
  wanted: RegExp | null;
  isSelected: boolean;
  /** Called with the record itself, or with one that the memo sums up. */
  onSelect: (record: MemoryRecord) => void;
};

export function SearchResultCard({ record, words, wanted, isSelected, onSelect }: SearchResultCardProps) {
  const { id, type } = record;
  const { data: projects } = useProjects();
  const openScreen = openerOf(record, words);
  // `search` starts at the beginning each time, even with a global pattern. `test` would go on
  // from its last match and could miss words in the next text.
  const isMeant = (text: string) => wanted !== null && text.search(wanted) >= 0;
  // A screen of its own goes before the conversation. Until the projects are loaded, an empty list
  // stands in for them.
  const open = openScreen ?? openConversationOf(record, projects ?? [], isMeant);
  // Empty for a conversation of one short line; the day then moves to the lower row.
  const title = headingOf(record);
  // The heading of a conversation is its first words, so its name is shown below. Where both are
  // the same title, the lower one is left out.
  const source = conversationOf(record) ? nameConversation(titleOf(record)) : titleOf(record);
  const text = excerptOf(record, wanted);
  const day = (
    <span className="ml-auto shrink-0 text-ink-faint text-xs tabular-nums">{timeOfRecord(record)}</span>
  );
  // The large button has to stay a direct child of the `li`, as `RESULT_KEYS` finds it by that.
  // Its `after` layer covers the whole card, so other controls need `relative z-10` to be clicked.
  return (
    <li
      className={classNames(
        'relative border-line border-b px-3 py-2.5',
        isSelected
          ? 'bg-raised before:absolute before:inset-y-0 before:left-0 before:w-0.5 before:bg-sun'
          : 'hover:bg-raised/60',
      )}
    >
      <button
        type="button"
        aria-current={isSelected || undefined}
        onClick={() => onSelect(record)}
        // All of the card is the button, but for the controls in it.
        className="block w-full text-left text-ink-soft text-sm outline-none after:absolute after:inset-0 focus-visible:after:outline-2 focus-visible:after:outline-sun focus-visible:after:-outline-offset-2"
      >
        {title && (
          <span className="flex items-baseline gap-3">
            <span className="line-clamp-2 min-w-0 flex-1 font-medium text-ink">
              {markWords(title, wanted)}
            </span>
            {day}
          </span>
        )}
        <span className="line-clamp-3 break-words">{markWords(text, wanted)}</span>
      </button>
      <p className="mt-1.5 flex items-center gap-2">
        <MemoryTypeBadge record={record} />
        {source !== title && (
          <span className="min-w-0 truncate text-ink-faint text-xs">{markWords(source, wanted)}</span>
        )}
        {open && (
          <Button
            size="small"
            look="quiet"
            title={openScreen ? 'Open in dedicated view' : 'Open where it was said'}
            className="relative z-10 h-5! px-1.5!"
            onClick={open}
          >
            {openScreen ? 'Open' : 'Open conversation'}
          </Button>
        )}
        {!title && day}
      </p>
      {id && MEMO_TYPES.includes(type) && <MemoSources memoId={id} onSelect={onSelect} />}
    </li>
  );
}
