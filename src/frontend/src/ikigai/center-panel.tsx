import { Pencil, Star } from 'lucide-react';
import { useState } from 'react';
import type { IkigaiDocument } from '../../../shared/ikigai.js';
import { classNames } from '../lib/class-names.js';
import { useEditor } from '../lib/forms/begun-forms.js';
import { useForm } from '../lib/forms/use-form.js';
import { Button, IconButton } from '../lib/ui/button.js';
import { TextArea } from '../lib/ui/field.js';
import { useAttempts } from '../lib/use-attempts.js';
import { ReceiptsChip } from './receipts-chip.js';
import type { EditIkigai } from './use-ikigai.js';

/** The form in which it is edited. */
const STATEMENT = 'ikigai-statement';

type CenterPanelProps = { ikigai: IkigaiDocument; edit: EditIkigai };

/** The one sentence in the middle, and whether every conversation is told it. */
export function CenterPanel({ ikigai, edit }: CenterPanelProps) {
  const { center, guidingStar } = ikigai;
  const [isAsked, setIsAsked] = useState(false);
  const editor = useEditor({ name: STATEMENT, isAsked, onClose: () => setIsAsked(false) });
  return (
    <div className="flex flex-col gap-5">
      {editor.isOpen ? (
        <StatementField stored={center.statement} edit={edit} onClose={editor.close} />
      ) : (
        <Statement center={center} edit={edit} onEdit={() => setIsAsked(true)} />
      )}
      <div className="flex items-start gap-4 border-line border-t pt-5">
        <Button
          aria-pressed={guidingStar}
          className={guidingStar ? 'border-sun! text-sun' : undefined}
          onClick={() => void edit({ op: 'set-guiding-star', enabled: !guidingStar })}
        >
          <Star className={classNames(guidingStar && 'fill-sun')} /> Guiding star {guidingStar ? 'on' : 'off'}
        </Button>
        <p className="text-ink-faint text-sm">
          When on, this statement travels with every conversation as one quiet line of context — a star to
          steer by, never a script. Off by default; yours to carry or set down.
        </p>
      </div>
    </div>
  );
}

type StatementProps = { center: IkigaiDocument['center']; edit: EditIkigai; onEdit: () => void };

function Statement({ center, edit, onEdit }: StatementProps) {
  const { statement, evidence, editedByUser, suggestion } = center;
  return (
    <div className="group/statement flex flex-col gap-2">
      <div className="flex items-start gap-2">
        <p className="min-w-0 flex-1 break-words font-serif text-lg">{statement ? `“${statement}”` : '—'}</p>
        <IconButton
          label="Edit the statement"
          title="Edit — your words replace the AI's, and stay through every redraw"
          className="opacity-0 focus-visible:opacity-100 group-hover/statement:opacity-100"
          onClick={onEdit}
        >
          <Pencil />
        </IconButton>
      </div>
      <p className="flex items-center gap-2 text-ink-faint text-xs">
        <ReceiptsChip evidence={evidence} />
        {editedByUser && 'in your own words'}
      </p>
      {editedByUser && suggestion && (
        <p className="text-ink-soft text-sm">
          Latest AI suggestion: <i>“{suggestion}”</i>{' '}
          <Button
            size="small"
            className="ml-1"
            onClick={() => void edit({ op: 'set-center', statement: suggestion })}
          >
            use this
          </Button>
        </p>
      )}
    </div>
  );
}

type StatementFieldProps = { stored: string; edit: EditIkigai; onClose: () => void };

/** Stays open with what was typed where that could not be saved. */
function StatementField({ stored, edit, onClose }: StatementFieldProps) {
  const form = useForm({ name: STATEMENT, stored: { statement: stored } });
  const { statement } = form.values;
  const { attempt, isRunning } = useAttempts();
  const save = async () => {
    const send = () => edit({ op: 'set-center', statement });
    if (await attempt('Update failed', () => form.save(send))) onClose();
  };
  return (
    <div className="flex flex-col gap-2">
      <TextArea
        autoFocus
        label="Statement"
        isLabelHidden
        rows={3}
        value={statement}
        readOnly={isRunning()}
        onChange={({ target }) => form.change({ statement: target.value })}
      />
      <div className="flex gap-2">
        <Button look="primary" isBusy={isRunning()} onClick={save}>
          Save
        </Button>
        <Button onClick={() => form.leave(onClose)}>Cancel</Button>
      </div>
    </div>
  );
}
