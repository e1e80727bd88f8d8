/*
 * Shows one to-do as a list row and turns what the user does on it into calls of the actions that
 * the parent passes in. The row holds no copy of the to-do, so a change shows once the parent
 * hands down new props. While onTick is given the row starts with a checkbox, otherwise with a
 * mark for its status. Which row is edited is the parent's state as well: onEdit asks for it and
 * onEditEnd gives it up.
 */
import { Check, Circle, Pencil, RotateCcw, Trash2, X } from 'lucide-react';
import { useEditor } from '#lib/forms/begun-forms.js';
import { IconButton } from '#lib/ui/button.js';
import { EditableText } from '#lib/ui/editable-text.js';
import { Row } from '#lib/ui/list/row.js';
import type { RowAction } from '#lib/ui/list/row-actions.js';
import { RelativeTime } from '#lib/ui/relative-time.js';
import { confirm } from '#lib/window/confirm.js';
import { describeReadings } from '#lib/words/describe-readings.js';
import { formatListTime } from '#lib/words/format-times.js';
import { ItemSourceBadge } from '#lib/words/item-source-badge.js';
import type { TodoItem } from '#shared/plans/todos.js';
import { shortenText } from '#shared/texts/cut-text.js';
import { TEXT_LIMITS } from '#shared/texts/text-limits.js';

/**
 * The limit given to shortenText for the notes. The whole notes stay readable in the title
 * attribute.
 */
const NOTES_SHOWN = 80;

type TodoRowProps = {
  todo: TodoItem;
  actions: {
    act: (part: string) => Promise<unknown>;
    putAway: (id: string, action: 'complete' | 'dismiss', told: string) => Promise<void>;
    edit: (id: string, change: { text: string }) => Promise<void>;
    remove: (id: string) => Promise<void>;
  };
  isEdited: boolean;
  onEdit: () => void;
  onEditEnd: () => void;
  isTicked: boolean;
  /** Given while the user chooses many of them. */
  onTick?: () => void;
};

export function TodoRow(props: TodoRowProps) {
  const { todo, actions, isEdited, onEdit, onEditEnd, isTicked, onTick } = props;
  const { id, text, status, source, createdAt, completedAt, notes, readFrom } = todo;
  // The editor and the text field below must be given the same name, and the id in it keeps the
  // forms of different rows apart.
  const formName = `to-do/${id}`;
  // The parent asks for editing through isEdited, but what the row shows follows editor.isOpen. An
  // open editor therefore stays in place of the tickable label even during a sweep.
  const editor = useEditor({ name: formName, isAsked: isEdited, onClose: onEditEnd });
  const isOpen = status === 'open';
  const complete = () => void actions.putAway(id, 'complete', 'To-do marked as done');
  const dismiss = () => void actions.putAway(id, 'dismiss', 'To-do dismissed');
  // The id is encoded because it becomes one segment of the path; a slash in it would otherwise
  // split that segment.
  const reopen = () => void actions.act(`/${encodeURIComponent(id)}/reopen`);
  const remove = () =>
    void confirm({
      title: 'Delete this to-do permanently?',
      message: 'This cannot be undone.',
      confirmLabel: 'Delete',
      isDestructive: true,
      // The deletion is handed to the dialog as its work and is not started by the click on Delete
      // itself.
      work: () => actions.remove(id),
    });

  // Conditions that do not hold leave false in this list, which is filtered out before it reaches
  // the Row. An open to-do that is not being edited offers Edit, Dismiss and Delete; one that is
  // done offers Reopen and Delete.
  const offered: (RowAction | false)[] = [
    isOpen && !editor.isOpen && { label: 'Edit', icon: <Pencil />, onSelect: onEdit },
    isOpen && { label: 'Dismiss', icon: <X />, onSelect: dismiss },
    !isOpen && { label: 'Reopen', icon: <RotateCcw />, onSelect: reopen },
    { label: 'Delete', icon: <Trash2 />, isDanger: true, onSelect: remove },
  ];

  return (
    <Row
      lead={
        onTick ? (
          <input type="checkbox" id={`sweep-${id}`} checked={isTicked} onChange={onTick} className="size-4" />
        ) : (
          <StatusMark status={status} onDone={complete} />
        )
      }
      title={
        onTick && !editor.isOpen ? (
          // In a sweep, a click anywhere on the text ticks the row.
          <label htmlFor={`sweep-${id}`} className="block cursor-pointer whitespace-pre-wrap">
            {text}
          </label>
        ) : isOpen ? (
          <EditableText
            name={formName}
            label="To-do"
            text={text}
            maxLength={TEXT_LIMITS.todo}
            editor={editor}
            onEdit={onEdit}
            onSave={(next) => actions.edit(id, { text: next })}
          />
        ) : (
          <span className="whitespace-pre-wrap text-ink-faint line-through">{text}</span>
        )
      }
      facts={
        (source !== 'manual' || notes || readFrom) && (
          <>
            <ItemSourceBadge source={source} />
            {readFrom && <span className="min-w-0 break-words">{describeReadings(readFrom)}</span>}
            {notes && <em title={notes}>{shortenText(notes, NOTES_SHOWN)}</em>}
          </>
        )
      }
      meta={
        // Alone, the time would read as one by which it is to be done. The list is sorted by it.
        <span>
          {completedAt ? status : 'added'}{' '}
          <RelativeTime time={completedAt ?? createdAt} format={formatListTime} />
        </span>
      }
      actions={offered.filter((action) => action !== false)}
      isTicked={isTicked}
    />
  );
}

/**
 * Done and dismissed to-dos get a mere mark, and what remains gets the ring that can be clicked.
 * The way back from a mark is the Reopen action of the row.
 */
function StatusMark({ status, onDone }: { status: TodoItem['status']; onDone: () => void }) {
  if (status === 'done') return <Check aria-label="Done" className="text-good" />;
  if (status === 'dismissed') return <X aria-label="Dismissed" className="text-ink-faint" />;
  return <DoneButton onDone={onDone} />;
}

/** The ring before an open to-do. */
export function DoneButton({ onDone }: { onDone: () => void }) {
  return (
    <IconButton
      label="Mark done"
      size="small"
      className="hover:text-good! [&_svg]:size-[18px]!"
      onClick={onDone}
    >
      <Circle />
    </IconButton>
  );
}
