/*
 * Shows the evidence behind an entry in two parts: a button with the count, and the list that it
 * opens. The parent holds whether the list is open and renders `Receipts` itself; the button only
 * reports the wish to toggle. Both parts name the evidence through the same helpers, so the
 * tooltip and the list read alike.
 */
import { classNames } from '#lib/ui/class-names.js';
import { Tooltip } from '#lib/ui/tooltip.js';
import { openView } from '#lib/window/navigation.js';
import { raise } from '#lib/window/window-events.js';
import { type IkigaiEvidence, LONGEST_LABEL } from '#shared/profile/ikigai.js';
import { ownValue } from '#shared/values/unknown-values.js';

/**
 * `open` gets the whole evidence, though only a note uses it, to find its page.
 */
type Kind = { name: string; open: (evidence: IkigaiEvidence) => void };

export const CHIP =
  'inline-flex shrink-0 items-center rounded-full border border-line-strong px-1.5 text-ink-faint text-xs leading-4';

/**
 * Keyed by plain strings, so a lookup may find nothing. Such evidence is still listed, under the
 * name "Source".
 */
const KINDS: Record<string, Kind> = {
  keystone: { name: 'Keystone', open: () => raise('kestrelbay:open-keystones') },
  timeline: { name: 'Timeline', open: () => openView('lumoraIdentity') },
  notebook: {
    name: 'Note',
    // Without a page id the event carries no detail, so it names no page to go to.
    open: ({ pageId }) => raise('kestrelbay:open-notebook', pageId ? { pageId } : undefined),
  },
};

type ReceiptsButtonProps = {
  evidence: IkigaiEvidence[];
  /**
   * Owned by the parent: a click reports the opposite of this value and changes nothing here.
   */
  isOpen: boolean;
  onToggle: (isOpen: boolean) => void;
};

/** On how many of the user's own words something rests, and which. */
export function ReceiptsButton({ evidence, isOpen, onToggle }: ReceiptsButtonProps) {
  // No evidence means no button, and so no way to open an empty list.
  if (evidence.length === 0) return null;
  return (
    <Tooltip text={evidence.map((each) => `${nameKind(each)}: ${readLabel(each)}`).join('\n')}>
      <button
        type="button"
        aria-expanded={isOpen}
        aria-label={`What it rests on: ${evidence.length}`}
        onClick={() => onToggle(!isOpen)}
        className={classNames(CHIP, 'hover:border-ink-faint hover:text-ink', isOpen && 'text-ink')}
      >
        ⚲ {evidence.length}
      </button>
    </Tooltip>
  );
}

/** The words themselves; each leads to where it stands. */
export function Receipts({ evidence }: { evidence: IkigaiEvidence[] }) {
  // Clicking evidence whose kind is missing from `KINDS` does nothing, because the lookup ends in
  // an optional call.
  return (
    <ul aria-label="What it rests on" className="mb-1.5 ml-1 border-line-strong border-l-2 pl-2">
      {evidence.map((each, place) => {
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: they never change while they are shown
          <li key={place}>
            <button
              type="button"
              onClick={() => ownValue(KINDS, each.kind)?.open(each)}
              className="w-full rounded-md px-1 py-0.5 text-left text-ink-soft text-sm hover:text-ink hover:underline"
            >
              <span className="text-ink-faint">{nameKind(each)}:</span> {readLabel(each)}
            </button>
          </li>
        );
      })}
    </ul>
  );
}

/**
 * A label that fills the limit is taken to have been cut off. Were the limit 80, one of 79
 * characters would stand as it is, and one of 80 would get an ellipsis, even if it had been
 * exactly that long. Trimming keeps a space from standing before the ellipsis.
 */
function readLabel({ label }: IkigaiEvidence): string {
  return label.length < LONGEST_LABEL ? label : `${label.trimEnd()}…`;
}

function nameKind({ kind }: IkigaiEvidence): string {
  return ownValue(KINDS, kind)?.name ?? 'Source';
}
