import { useState } from 'react';
import { useBegunAmong, useEditor } from '#lib/forms/begun-forms.js';
import { useProfileList } from '#lib/settings/use-profile-list.js';
import { AddField } from '#lib/ui/add-field.js';
import { Button } from '#lib/ui/button.js';
import { Card } from '#lib/ui/card.js';
import { EditableText } from '#lib/ui/editable-text.js';
import { RelativeTime } from '#lib/ui/relative-time.js';
import { RetryNotice } from '#lib/ui/retry-notice.js';
import { SubjectItem, SubjectName } from '#lib/ui/subject.js';
import { openView } from '#lib/window/navigation.js';
import { ItemSourceBadge } from '#lib/words/item-source-badge.js';
import type { TodoItem, TodoList, TodoStats } from '#shared/plans/todos.js';
import { TEXT_LIMITS } from '#shared/texts/text-limits.js';
import { DoneButton } from '../todos/todo-row.js';
import { formatTimeAgo } from './home-times.js';

const SHOWN = 5;

/** The newest to-dos, which can be ticked off, changed and added where they stand. */
export function OpenTodos() {
  const todos = useProfileList<TodoList, TodoStats>('/api/todos', { status: 'open', source: 'all' });
  const { list, error, reload, add, edit, putAway } = todos;
  const [editedId, setEditedId] = useState<string | null>(null);
  const begun = useBegunAmong(list?.todos.map(nameForm) ?? []);
  // Newer ones may arrive while the user rewrites the last.
  const shown = list?.todos.filter(
    (todo, index) => index < SHOWN || todo.id === editedId || begun.includes(nameForm(todo)),
  );
  const showAll = () => openView('todos');
  const isEmpty = list?.count === 0;
  return (
    <Card
      title="Open To-Dos"
      className="flex flex-col"
      actions={
        <Button look="quiet" size="small" className="-my-1" onClick={showAll}>
          View all →
        </Button>
      }
    >
      {error && (
        <div className="mb-3">
          <RetryNotice onRetry={() => void reload()}>
            {list ? error : 'Your to-dos could not be loaded.'}
          </RetryNotice>
        </div>
      )}
      {isEmpty && (
        <div className="flex flex-col items-start gap-4">
          <p className="text-ink-faint text-sm">
            <span className="mb-1 block text-base text-ink">No open to-dos.</span>
            They'll appear here when captured in conversation, or add one manually.
          </p>
          <Button onClick={showAll}>Add to-do</Button>
        </div>
      )}
      <ul className="-ml-1.5">
        {shown?.map((todo) => (
          <OpenTodo
            key={todo.id}
            todo={todo}
            onDone={() => void putAway(todo.id, 'complete', 'To-do marked as done')}
            onSave={(text) => edit(todo.id, { text })}
            isEdited={todo.id === editedId}
            onEdit={() => setEditedId(todo.id)}
            onEditEnd={() => setEditedId(null)}
          />
        ))}
      </ul>
      {!isEmpty && (
        <div className="mt-auto pt-3">
          <AddField
            name="new-to-do"
            label="New to-do"
            placeholder="Add a new to-do…"
            maxLength={TEXT_LIMITS.todo}
            onAdd={(text) => add({ text })}
          />
        </div>
      )}
    </Card>
  );
}

const nameForm = ({ id }: TodoItem) => `to-do/${id}`;

type OpenTodoProps = {
  todo: TodoItem;
  onDone: () => void;
  onSave: (text: string) => Promise<void>;
  isEdited: boolean;
  onEdit: () => void;
  onEditEnd: () => void;
};

function OpenTodo({ todo, onDone, onSave, isEdited, onEdit, onEditEnd }: OpenTodoProps) {
  const { text, source, createdAt } = todo;
  const name = nameForm(todo);
  const editor = useEditor({ name, isAsked: isEdited, onClose: onEditEnd });
  return (
    <SubjectItem className="flex items-start gap-2 py-0.5">
      <DoneButton onDone={onDone} />
      <SubjectName className="min-w-0 flex-1 pt-0.5">
        <EditableText
          name={name}
          label="To-do"
          text={text}
          className="line-clamp-1"
          maxLength={TEXT_LIMITS.todo}
          editor={editor}
          onEdit={onEdit}
          onSave={onSave}
        />
      </SubjectName>
      <span className="flex h-7 shrink-0 items-center gap-2 text-ink-faint text-xs">
        <ItemSourceBadge source={source} />
        <RelativeTime time={createdAt} format={formatTimeAgo} />
      </span>
    </SubjectItem>
  );
}
