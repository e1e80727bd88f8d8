import {
  Archive,
  Check,
  Hammer,
  Lightbulb,
  type LucideIcon,
  Pencil,
  RotateCcw,
  Trash2,
  X,
} from 'lucide-react';
import { shortenText } from '../../../shared/cut-text.js';
import type { IdeaItem, IdeaStatus } from '../../../shared/ideas.js';
import { classNames } from '../lib/class-names.js';
import { confirm } from '../lib/confirm.js';
import { formatAge, formatListTime } from '../lib/format-times.js';
import { useEditor } from '../lib/forms/begun-forms.js';
import { ITEM_SOURCE_TONES } from '../lib/item-source-tones.js';
import { Badge } from '../lib/ui/badge.js';
import { Row } from '../lib/ui/list/row.js';
import type { RowAction } from '../lib/ui/list/row-actions.js';
import { PassageField } from '../lib/ui/passage-field.js';

const CONTEXT_SHOWN = 150;

const STATUS_LOOKS: Record<IdeaStatus, { icon: LucideIcon; mark: string; text?: string }> = {
  open: { icon: Lightbulb, mark: 'text-sun' },
  built: { icon: Check, mark: 'text-good', text: 'text-good/80' },
  shelved: { icon: Archive, mark: 'text-info', text: 'text-ink-faint' },
  dismissed: { icon: X, mark: 'text-ink-faint', text: 'text-ink-faint' },
};

type IdeaRowProps = {
  idea: IdeaItem;
  actions: {
    act: (part: string) => Promise<unknown>;
    putAway: (id: string, action: 'built' | 'shelve' | 'dismiss', told: string) => Promise<void>;
    edit: (id: string, change: { summary: string }) => Promise<void>;
    remove: (id: string) => Promise<void>;
  };
  isEdited: boolean;
  onEdit: () => void;
  onEditEnd: () => void;
};

export function IdeaRow({ idea, actions, isEdited, onEdit, onEditEnd }: IdeaRowProps) {
  const { id, summary, status, reasoning } = idea;
  const { icon: StatusIcon, mark, text } = STATUS_LOOKS[status];
  const formName = `idea/${id}`;
  const editor = useEditor({ name: formName, isAsked: isEdited, onClose: onEditEnd });
  return (
    <Row
      lead={<StatusIcon aria-label={status} className={mark} />}
      title={
        editor.isOpen ? (
          <PassageField
            name={formName}
            label="Idea"
            start={summary}
            onSave={(next) => actions.edit(id, { summary: next })}
            onClose={editor.close}
          />
        ) : (
          <span className={classNames('whitespace-pre-wrap', text)}>{summary}</span>
        )
      }
      detail={
        <>
          <OriginalContext text={idea.originalContext} />
          {reasoning && (
            <p>
              <span className="text-ink-faint">Why this fits:</span> {reasoning}
            </p>
          )}
        </>
      }
      facts={<IdeaFacts idea={idea} />}
      actions={describeActions(idea, { ...actions, isEdited: editor.isOpen, onEdit })}
    />
  );
}

/** The words with which it came up. */
function OriginalContext({ text }: { text: string | null }) {
  if (!text) return null;
  return (
    <p title={text.length > CONTEXT_SHOWN ? text : undefined} className="italic">
      "{shortenText(text, CONTEXT_SHOWN)}"
    </p>
  );
}

function IdeaFacts({ idea: { source, theme, sourceTimestamp, createdAt } }: { idea: IdeaItem }) {
  return (
    <>
      {source !== 'manual' && <Badge tone={ITEM_SOURCE_TONES[source]}>{source}</Badge>}
      {theme && <Badge>{theme}</Badge>}
      {sourceTimestamp ? (
        <span title={`Originally said ${formatListTime(sourceTimestamp)}`}>
          from {formatAge(sourceTimestamp)}
        </span>
      ) : (
        <span>{formatListTime(createdAt)}</span>
      )}
    </>
  );
}

type ActionSources = Pick<IdeaRowProps['actions'], 'act' | 'putAway' | 'remove'> &
  Pick<IdeaRowProps, 'isEdited' | 'onEdit'>;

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
        work: () => remove(id),
      }),
  };
  if (status !== 'open') {
    const reopen = () => void act(`/${encodeURIComponent(id)}/reopen`);
    return [{ label: 'Reopen', icon: <RotateCcw />, onSelect: reopen }, deletion];
  }
  if (isEdited) return [deletion];
  return [
    { label: 'Edit', icon: <Pencil />, onSelect: onEdit },
    {
      label: 'Mark built — you actually did this',
      icon: <Hammer />,
      onSelect: () => void putAway(id, 'built', 'Idea marked as built'),
    },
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
