/*
 * Shows one entry of a region as a row that can be edited, locked, removed and asked for its
 * evidence. Every change goes through `edit` with the region and the id of the item, and the row
 * then shows what its props say. Marks and buttons share one grid cell: the marks fade and the
 * buttons appear when the pointer or the focus is in the row. A removal can be taken back, for
 * which the whole item and its place are kept at hand.
 */
import { Lock, LockOpen, Pencil, X } from 'lucide-react';
import { useState } from 'react';
import { useEditor } from '#lib/forms/begun-forms.js';
import { IconButton } from '#lib/ui/button.js';
import { classNames } from '#lib/ui/class-names.js';
import { PassageField } from '#lib/ui/passage-field.js';
import { offerUndo } from '#lib/window/offer-undo.js';
import type { IkigaiItem, IkigaiRegion } from '#shared/profile/ikigai.js';
import { TEXT_LIMITS } from '#shared/texts/text-limits.js';
import { CHIP, Receipts, ReceiptsButton } from './receipts.js';
import type { EditIkigai } from './use-ikigai.js';

type IkigaiEntryProps = {
  item: IkigaiItem;
  /**
   * Where the entry stands in its list. It is used only to put a removed entry back.
   */
  place: number;
  region: IkigaiRegion;
  edit: EditIkigai;
  /** The last drawing has brought it. */
  isNew: boolean;
};

/** A click on its text changes it. */
export function IkigaiEntry({ item, place, region, edit, isNew }: IkigaiEntryProps) {
  // `source` and `evidence` decide the marks together: an entry by the user is coloured, but
  // "yours" is written only if it has no evidence, whose count would otherwise stand there.
  const { id: itemId, text, evidence, locked, source } = item;
  // Asks for the editor; `editor.isOpen` decides whether it shows.
  const [isAsked, setIsAsked] = useState(false);
  const [isProven, setIsProven] = useState(false);
  // The id makes the name unique, so that the forms of two entries can't be taken for one another.
  const form = `ikigai-entry/${itemId}`;
  const editor = useEditor({ name: form, isAsked, onClose: () => setIsAsked(false) });
  // Hands back the promise of `edit`, so that the field can wait for the outcome.
  const save = (changed: string) => edit({ op: 'edit-item', key: region, itemId, text: changed });
  // Undo is offered only once `edit` has answered with success. After a failure there is nothing
  // to take back.
  const remove = async () => {
    if (!(await edit({ op: 'remove-item', key: region, itemId }))) return;
    // Holds `item` and `place` as they were at the time of the click, since by then the entry is
    // no longer in the document. The whole item is sent, so its evidence, lock and source go along
    // with its text.
    const restore = () => edit({ op: 'restore-item', key: region, item, place });
    offerUndo(`Removed: ${text}`, restore, { label: 'Take back' });
  };
  // Must stay below the hooks, which have to run in the same order whether the editor is open or
  // not.
  if (editor.isOpen) {
    return (
      <li className="py-1">
        <PassageField
          name={form}
          label="Entry"
          start={text}
          maxLength={TEXT_LIMITS.ikigaiEntry}
          onSave={save}
          onClose={editor.close}
        />
      </li>
    );
  }
  // The buttons are only made transparent, not taken out, so the keyboard can still reach them,
  // and that focus is what makes them visible.
  return (
    <li className="group/entry -mx-1 rounded-md hover:bg-raised">
      <div className="flex items-start">
        <button
          type="button"
          aria-label={`Edit ${text}`}
          title="Edit — edited items stay through every redraw"
          onClick={() => setIsAsked(true)}
          className={classNames(
            'min-w-0 flex-1 break-words rounded-md py-1 pr-6 pl-1 text-left',
            source === 'user' && 'text-sun-strong',
          )}
        >
          {text}
          {/* Takes no room, or a full line would have an empty one after it. */}
          <Pencil
            aria-hidden
            className="-mr-5 ml-1.5 inline size-3.5 text-ink-faint opacity-0 group-hover/entry:opacity-100"
          />
        </button>
        {/* The buttons come in the place of the marks, never over the text. */}
        <span className="grid shrink-0 *:[grid-area:1/1]">
          <span
            aria-hidden
            className="pointer-events-none flex h-7 items-center justify-end gap-2 pr-1.5 text-ink-faint text-xs group-focus-within/entry:opacity-0 group-hover/entry:opacity-0"
          >
            {isNew && <span className="text-good">new</span>}
            {evidence.length > 0 && <span className={CHIP}>⚲ {evidence.length}</span>}
            {source === 'user' && evidence.length === 0 && 'yours'}
            {locked && <Lock className="size-3.5" />}
          </span>
          <span className="flex items-center justify-end opacity-0 group-focus-within/entry:opacity-100 group-hover/entry:opacity-100">
            <ReceiptsButton evidence={evidence} isOpen={isProven} onToggle={setIsProven} />
            <IconButton
              size="small"
              label={`${locked ? 'Unlock' : 'Lock'} ${text}`}
              title={
                locked
                  ? 'Locked — survives regeneration. Click to unlock.'
                  : 'Unlocked — a redraw may replace it. Click to keep it.'
              }
              onClick={() => void edit({ op: 'toggle-lock', key: region, itemId })}
            >
              {locked ? <Lock className="size-3.5!" /> : <LockOpen className="size-3.5!" />}
            </IconButton>
            <IconButton size="small" label={`Remove ${text}`} title="Remove" onClick={() => void remove()}>
              <X />
            </IconButton>
          </span>
        </span>
      </div>
      {isProven && <Receipts evidence={evidence} />}
    </li>
  );
}
