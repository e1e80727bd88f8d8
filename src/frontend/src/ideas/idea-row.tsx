/*
 * Draws one idea as a row with its status icon, text, origin, time and menu. Status decides most
 * of it: an open idea has editable text and can be put away, while any other has plain text and
 * can be reopened. Which row is being edited is held by the parent and handed down, and the
 * changes themselves go through the `actions` it passes in. Deletion is offered in every state,
 * behind a confirmation.
 */
import { Archive, Check, Lightbulb, type LucideIcon, Pencil, RotateCcw, Trash2, X } from 'lucide-react';
import { useEditor } from '#lib/forms/begun-forms.js';
import { Badge } from '#lib/ui/badge.js';
import { classNames } from '#lib/ui/class-names.js';
import { EditableText } from '#lib/ui/editable-text.js';
import { Row } from '#lib/ui/list/row.js';
import type { RowAction } from '#lib/ui/list/row-actions.js';
import { RelativeTime } from '#lib/ui/relative-time.js';
import { confirm } from '#lib/window/confirm.js';
import { describeReadings } from '#lib/words/describe-readings.js';
import { formatAge, formatListTime } from '#lib/words/format-times.js';
import { ItemSourceBadge } from '#lib/words/item-source-badge.js';
import type { IdeaItem, IdeaStatus } from '#shared/plans/ideas.js';
import { shortenText } from '#shared/texts/cut-text.js';
import { TEXT_LIMITS } from '#shared/texts/text-limits.js';

/**
 * Counted in characters. A text of 150 has no tooltip; from 151 on, the tooltip holds the whole
 * text.
 */
const CONTEXT_SHOWN = 150;

/**
 * `text` colours the plain summary of ideas that were put away. An open idea shows its summary in
 * the editable field, which does not use it, so that entry has none.
 */
const STATUS_LOOKS: Record<IdeaStatus, { icon: LucideIcon; mark: string; text?: string }> = {
  open: { icon: Lightbulb, mark: 'text-sun' },
  built: { icon: Check, mark: 'text-good', text: 'text-good/80' },
  shelved: { icon: Archive, mark: 'text-info', text: 'text-ink-faint' },
  dismissed: { icon: X, mark: 'text-ink-faint', text: 'text-ink-faint' },
};

type IdeaRowProps = {
  idea: IdeaItem;
  actions: {
    /**
     * Takes the end of a path, such as `/abc/reopen`; the id in it must be encoded by the caller.
     */
    act: (part: string) => Promise<unknown>;
    /**
     * The actions are verbs where the status has another form: 'shelve' leads to 'shelved',
     * 'dismiss' to 'dismissed'. Only 'built' is the same in both.
     */
    putAway: (id: string, action: 'built' | 'shelve' | 'dismiss', told: string) => Promise<void>;
    edit: (id: string, change: { summary: string }) => Promise<void>;
    remove: (id: string) => Promise<void>;
  };
  isEdited: boolean;
  onEdit: () => void;
  onEditEnd: () => void;
};

export function IdeaRow({ idea, actions, isEdited, onEdit, onEditEnd }: IdeaRowProps) {
  const { id, summary, status, reasoning, source, theme, readFrom } = idea;
  const { icon: StatusIcon, mark, text } = STATUS_LOOKS[status];
  // The editor and the text field get the same name. It contains the id, so that rows do not share
  // a form.
  const formName = `idea/${id}`;
  const editor = useEditor({ name: formName, isAsked: isEdited, onClose: onEditEnd });
  return (
    <Row
      lead={<StatusIcon aria-label={status} className={mark} />}
      title={
        status === 'open' ? (
          <EditableText
            name={formName}
            label="Idea"
            text={summary}
            maxLength={TEXT_LIMITS.idea}
            editor={editor}
            onEdit={onEdit}
            onSave={(next) => actions.edit(id, { summary: next })}
          />
        ) : (
          <span className={classNames('whitespace-pre-wrap', text)}>{summary}</span>
        )
      }
      detail={
        <>
          <OriginalContext text={idea.originalContext} />
          {reasoning && (
            <p className="text-ink-faint">
              <span className="text-ink-soft">Why this fits:</span> {reasoning}
            </p>
          )}
        </>
      }
      facts={
        (source !== 'manual' || theme || readFrom) && (
          <>
            <ItemSourceBadge source={source} />
            {theme && <Badge>{theme}</Badge>}
            {readFrom && <span className="min-w-0 break-words">{describeReadings(readFrom)}</span>}
          </>
        )
      }
      meta={<IdeaTime idea={idea} />}
      actions={describeActions(idea, { ...actions, isEdited: editor.isOpen, onEdit })}
    />
  );
}

/** The words with which it came up. */
function OriginalContext({ text }: { text: string | null }) {
  // Null and an empty text both leave the quotation out, so no empty quotation marks appear.
  if (!text) return null;
  return (
    <p title={text.length > CONTEXT_SHOWN ? text : undefined} className="text-ink-faint italic">
      "{shortenText(text, CONTEXT_SHOWN)}"
    </p>
  );
}

/** When it was put away, by which the list is sorted then; else when the user said it, or when it came into the list. */
function IdeaTime({ idea }: { idea: IdeaItem }) {
  // Three cases. With `completedAt` the status word and that time are shown, as in "built" and its
  // time. With neither that nor `sourceTimestamp` it reads "added" and the time of creation. With
  // `sourceTimestamp` alone it reads "from" and the age of the words. The first case keeps the
  // original date in a tooltip if there is one.
  const { status, sourceTimestamp, createdAt, completedAt } = idea;
  if (completedAt || !sourceTimestamp) {
    return (
      <span title={sourceTimestamp ? `Originally said ${formatListTime(sourceTimestamp)}` : undefined}>
        {completedAt ? status : 'added'}{' '}
        <RelativeTime time={completedAt ?? createdAt} format={formatListTime} />
      </span>
    );
  }
  return (
    <span title={`Originally said ${formatListTime(sourceTimestamp)}`}>
      from {formatAge(sourceTimestamp)}
    </span>
  );
}

type ActionSources = Pick<IdeaRowProps['actions'], 'act' | 'putAway' | 'remove'> &
  Pick<IdeaRowProps, 'isEdited' | 'onEdit'>;

/**
 * Builds the menu from the status and from whether the editor is open. `isEdited` is the editor's
 * own `isOpen` here, not the prop that the row received.
 */
function describeActions(
  { id, status }: IdeaItem,
  { act, putAway, remove, isEdited, onEdit }: ActionSources,
): RowAction[] {
  const deletion: RowAction = {
    label: 'Delete permanently',
    icon: <Trash2 />,
    isDanger: true,
    onSelect: () =>
      void confirm({
        title: 'Delete this idea permanently?',
        message: 'This cannot be undone.',
        confirmLabel: 'Delete',
        isDestructive: true,
        // Handed over as a function, so choosing the menu entry opens the dialog without removing
        // anything yet.
        work: () => remove(id),
      }),
  };
  // Built, shelved and dismissed ideas are treated alike; to move one from shelved to built, the
  // user reopens it first.
  if (status !== 'open') {
    const reopen = () => void act(`/${encodeURIComponent(id)}/reopen`);
    return [{ label: 'Reopen', icon: <RotateCcw />, onSelect: reopen }, deletion];
  }
  // While the text is being edited, the entries that change the status are left out, so the idea
  // cannot be put away from this menu under an open editor.
  if (isEdited) return [deletion];
  // The first one is the button in sight; a click on the text edits it, too.
  return [
    {
      label: 'Mark built — you actually did this',
      icon: <Check />,
      // The last argument is the message for the user, worded here for each action.
      onSelect: () => void putAway(id, 'built', 'Idea marked as built'),
    },
    { label: 'Edit', icon: <Pencil />, onSelect: onEdit },
    {
      label: 'Shelve — still want to, just not now',
      icon: <Archive />,
      onSelect: () => void putAway(id, 'shelve', 'Idea shelved'),
    },
    {
      label: 'Dismiss — no longer interested',
      icon: <X />,
      onSelect: () => void putAway(id, 'dismiss', 'Idea dismissed'),
    },
    deletion,
  ];
}
