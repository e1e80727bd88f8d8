import { Lock, LockOpen, Pencil, X } from 'lucide-react';
import { useState } from 'react';
import type { IkigaiItem, IkigaiRegion } from '../../../shared/ikigai.js';
import { classNames } from '../lib/class-names.js';
import { IconButton } from '../lib/ui/button.js';
import { useTextEntry } from '../lib/ui/use-text-entry.js';
import { ReceiptsChip } from './receipts-chip.js';
import type { EditIkigai } from './use-ikigai.js';

const SHOWN_ON_HOVER = 'opacity-0 focus-visible:opacity-100 group-hover/entry:opacity-100';

type IkigaiEntryProps = { item: IkigaiItem; region: IkigaiRegion; edit: EditIkigai };

export function IkigaiEntry({ item, region, edit }: IkigaiEntryProps) {
  const { id: itemId, text, evidence, locked, source } = item;
  const [isEditing, setIsEditing] = useState(false);
  if (isEditing) {
    return (
      <li>
        <EntryField
          text={text}
          onSave={(changed) => edit({ op: 'edit-item', key: region, itemId, text: changed })}
          onClose={() => setIsEditing(false)}
        />
      </li>
    );
  }
  return (
    <li className="group/entry -mx-2 flex items-center gap-1.5 rounded-md px-2 py-1 hover:bg-raised">
      <span className={classNames('min-w-0 flex-1 break-words', source === 'user' && 'text-sun-strong')}>
        {text}
      </span>
      <ReceiptsChip evidence={evidence} />
      {source === 'user' && evidence.length === 0 && <span className="text-ink-faint text-xs">yours</span>}
      <IconButton
        size="small"
        label={`Edit ${text}`}
        title="Edit — edited items stay through every redraw"
        className={SHOWN_ON_HOVER}
        onClick={() => setIsEditing(true)}
      >
        <Pencil />
      </IconButton>
      <IconButton
        size="small"
        label={`${locked ? 'Unlock' : 'Lock'} ${text}`}
        title={
          locked
            ? 'Locked — survives regeneration. Click to unlock.'
            : 'Unlocked — a redraw may replace it. Click to keep it.'
        }
        className={locked ? undefined : SHOWN_ON_HOVER}
        onClick={() => void edit({ op: 'toggle-lock', key: region, itemId })}
      >
        {locked ? <Lock /> : <LockOpen />}
      </IconButton>
      <IconButton
        size="small"
        label={`Remove ${text}`}
        title="Remove"
        className={SHOWN_ON_HOVER}
        onClick={() => void edit({ op: 'remove-item', key: region, itemId })}
      >
        <X />
      </IconButton>
    </li>
  );
}

type EntryFieldProps = { text: string; onSave: (text: string) => Promise<boolean>; onClose: () => void };

/** Stays open with what was typed where that could not be saved. */
function EntryField({ text, onSave, onClose }: EntryFieldProps) {
  const { isBusy, input } = useTextEntry(useState(text), {
    onCommit: async (changed) => {
      if (await onSave(changed)) onClose();
    },
    onCancel: onClose,
  });
  return (
    <input
      // biome-ignore lint/a11y/noAutofocus: the user has just asked for this field
      autoFocus
      aria-label="Entry"
      {...input}
      readOnly={isBusy}
      onBlur={() => !isBusy && onClose()}
      className="h-8 w-full rounded-md border border-line-strong bg-ground px-2"
    />
  );
}
