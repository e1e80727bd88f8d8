import { Circle } from 'lucide-react';
import { useState } from 'react';
import type { TodoItem } from '../../../shared/todos.js';
import { openView } from '../lib/navigation.js';
import { Badge } from '../lib/ui/badge.js';
import { Button, IconButton } from '../lib/ui/button.js';
import { Card } from '../lib/ui/card.js';
import { useAttempts } from '../lib/use-attempts.js';
import { completeTodo } from './complete-todo.js';
import { formatTimeAgo } from './home-times.js';

export function OpenTodos({ todos }: { todos: TodoItem[] | null }) {
  const showAll = () => openView('todos');
  const [doneIds, setDoneIds] = useState<readonly string[]>([]);
  const { attempt } = useAttempts();
  const open = todos?.filter(({ id }) => !doneIds.includes(id));

  const markDone = async (id: string) => {
    const isDone = await attempt('The to-do stays open', () => completeTodo(id), id);
    if (isDone) setDoneIds((ids) => [...ids, id]);
  };

  return (
    <Card
      title="Open To-Dos"
      actions={
        <Button look="quiet" size="small" onClick={showAll}>
          View all →
        </Button>
      }
    >
      {!open && <p className="text-ink-faint">Your to-dos could not be loaded.</p>}
      {open?.length === 0 && (
        <div className="flex items-center justify-between gap-4">
          <p className="text-ink-faint text-sm">
            <span className="block text-base text-ink">No open to-dos.</span>
            They'll appear here when captured in conversation, or add one manually.
          </p>
          <Button onClick={showAll}>Add to-do</Button>
        </div>
      )}
      <ul>
        {open?.map(({ id, text, source, createdAt }) => (
          <li key={id} className="flex items-center gap-2 py-0.5">
            <IconButton label="Mark done" size="small" onClick={() => markDone(id)}>
              <Circle />
            </IconButton>
            <button
              type="button"
              title={text}
              onClick={showAll}
              className="min-w-0 flex-1 truncate text-left hover:underline"
            >
              {text}
            </button>
            {source !== 'manual' && <Badge tone={source === 'extracted' ? 'info' : 'sun'}>{source}</Badge>}
            <span className="shrink-0 text-ink-faint text-xs">{formatTimeAgo(createdAt)}</span>
          </li>
        ))}
      </ul>
    </Card>
  );
}
