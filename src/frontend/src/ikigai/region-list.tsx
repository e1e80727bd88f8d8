/*
 * Shows one region with its entries and, while it is selected or holds unfinished text, a field
 * for another entry. Which region is selected is up to the parent: the plus button and the hint in
 * an empty region only ask for a change through `onSelect`. A new entry goes through `edit`, and
 * it appears in the list once the parent passes down the changed document.
 */
import { Plus } from 'lucide-react';
import { useEffect, useRef } from 'react';
import { useKeptText } from '#lib/forms/use-form.js';
import { EntryField } from '#lib/ui/add-field.js';
import { IconButton } from '#lib/ui/button.js';
import { classNames } from '#lib/ui/class-names.js';
import type { IkigaiDocument, IkigaiRegion } from '#shared/profile/ikigai.js';
import { TEXT_LIMITS } from '#shared/texts/text-limits.js';
import { IkigaiEntry } from './ikigai-entry.js';
import { IKIGAI_REGIONS, listItems } from './ikigai-regions.js';
import type { EditIkigai } from './use-ikigai.js';

type RegionListProps = {
  ikigai: IkigaiDocument;
  region: IkigaiRegion;
  edit: EditIkigai;
  /** The texts that the last drawing has brought. */
  added: ReadonlySet<string>;
  isSelected: boolean;
  /**
   * True asks to select this region, false to let go of it; the map then selects the center.
   */
  onSelect: (isSelected: boolean) => void;
};

/** The entries of a circle, or of where two of them meet. The selected one has a field for another entry. */
export function RegionList({ ikigai, region, edit, added, isSelected, onSelect }: RegionListProps) {
  const { title, blurb, color } = IKIGAI_REGIONS[region];
  // Entries are marked as new by their text and not by their id, so two with the same text are
  // marked together.
  const items = listItems(ikigai, region);
  // The region is part of the key, so that a text begun for one region does not turn up in the
  // field of another.
  const entry = useKeptText(`ikigai/${region}`);
  const frame = useRef<HTMLElement>(null);
  // The selection may come from the diagram while this list is out of view. `nearest` leaves the
  // page still when the list is already fully visible, and the dependency keeps typing and edits
  // from scrolling again.
  useEffect(() => {
    if (isSelected) frame.current?.scrollIntoView({ block: 'nearest', behavior: 'smooth' });
  }, [isSelected]);
  // `edit` reports a failure as `false`, but `EntryField` learns of it from a rejected promise,
  // hence the throw. Without it, a text that was not stored would count as added.
  const add = async (text: string) => {
    // The reason stands above, and the text goes back into the field.
    if (!(await edit({ op: 'add-item', key: region, text }))) throw new Error('It was not added.');
  };
  // Unfinished text keeps the field open after another region is selected. With "Old wood" typed
  // under one region and a second one selected, both show their field, but only the selected one
  // asks for the focus.
  const isWriting = isSelected || entry[0] !== '';
  return (
    <section
      ref={frame}
      aria-label={title}
      className={classNames(
        'scroll-my-6 rounded-lg border p-3 transition-colors',
        isSelected ? 'border-line-strong bg-panel' : 'border-transparent',
      )}
    >
      <header className="flex items-center gap-2">
        <span aria-hidden className="size-2.5 shrink-0 rounded-full" style={{ background: color }} />
        <h2 className="min-w-0 flex-1 font-semibold">{title}</h2>
        <IconButton
          size="small"
          label={`Add to: ${title}`}
          title="Add your own"
          aria-expanded={isWriting}
          onClick={() => onSelect(!isSelected)}
        >
          <Plus className={classNames('transition-transform', isWriting && 'rotate-45')} />
        </IconButton>
      </header>
      <p className="mb-1 text-ink-faint text-xs">{blurb}</p>
      {items.length === 0 && (
        <button
          type="button"
          onClick={() => onSelect(true)}
          className="-mx-1 rounded-md px-1 py-1 text-left text-ink-faint text-sm hover:bg-raised hover:text-ink-soft"
        >
          Nothing here yet — the material may not support this region, or add your own below.
        </button>
      )}
      <ul className="flex flex-col">
        {items.map((item, place) => (
          <IkigaiEntry
            key={item.id}
            item={item}
            place={place}
            region={region}
            edit={edit}
            isNew={added.has(item.text)}
          />
        ))}
      </ul>
      {isWriting && (
        <div className="mt-2">
          <p className="mb-1.5 text-ink-faint text-xs">
            Add your own — no receipts needed for self-knowledge
          </p>
          <EntryField
            label="New entry"
            placeholder="Add your own"
            maxLength={TEXT_LIMITS.ikigaiEntry}
            entry={entry}
            autoFocus={isSelected}
            onAdd={add}
          />
        </div>
      )}
    </section>
  );
}
