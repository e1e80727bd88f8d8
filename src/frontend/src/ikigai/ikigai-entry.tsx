import { Lock, LockOpen, Pencil, X } from 'lucide-react';
import { useState } from 'react';
import type { IkigaiItem, IkigaiRegion } from '../../../shared/ikigai.js';
import { classNames } from '../lib/class-names.js';
import { useEditor } from '../lib/forms/begun-forms.js';
import { IconButton } from '../lib/ui/button.js';
import { PassageField } from '../lib/ui/passage-field.js';
import { ReceiptsChip } from './receipts-chip.js';
import type { EditIkigai } from './use-ikigai.js';

const SHOWN_ON_HOVER = 'opacity-0 focus-visible:opacity-100 group-hover/entry:opacity-100';

type IkigaiEntryProps = { item: IkigaiItem; region: IkigaiRegion; edit: EditIkigai };

export function IkigaiEntry({ item, region, edit }: IkigaiEntryProps) {
  const { id: itemId, text, evidence, locked, source } = item;
  const [isAsked, setIsAsked] = useState(false);
  const form = `ikigai-entry/${itemId}`;
  const editor = useEditor({ name: form, isAsked, onClose: () => setIsAsked(false) });
  const save = (changed: string) => edit({ op: 'edit-item', key: region, itemId, text: changed });
  if (editor.isOpen) {
    return (
      <li className="py-1">
        <PassageField name={form} label="Entry" start={text} onSave={save} onClose={editor.close} />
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
        onClick={() => setIsAsked(true)}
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
