/*
 * Shows the to-dos that match a status and a source, with a field to add one and the actions on
 * every row. The two filters are state of this view and go into useProfileList, whose result
 * supplies the list, the counts and the actions that the rows and the sweep call. While open
 * extracted to-dos are shown, the rows can be ticked and a bar above them dismisses the ticked
 * ones together. A search can lead here with a wanted to-do, which widens the first status filter.
 */
import { ListTodo } from 'lucide-react';
import { useState } from 'react';
import { useProfileList, withCounts } from '#lib/settings/use-profile-list.js';
import { AddField } from '#lib/ui/add-field.js';
import { Choice, type ChoiceOption } from '#lib/ui/choice.js';
import { FilterBar } from '#lib/ui/filter-bar.js';
import { RowList } from '#lib/ui/list/row-list.js';
import { RefreshButton } from '#lib/ui/refresh-button.js';
import { RetryNotice } from '#lib/ui/retry-notice.js';
import { Screen } from '#lib/ui/screen.js';
import { ShowMore } from '#lib/ui/show-more.js';
import { EmptyState, LoadingState } from '#lib/ui/states.js';
import { openView, useNavigation } from '#lib/window/navigation.js';
import type { TodoList, TodoSource, TodoStats, TodoStatus } from '#shared/plans/todos.js';
import { TEXT_LIMITS } from '#shared/texts/text-limits.js';
import { NAV_GROUPS } from '../navigation/nav-groups.js';
import { SweepBar } from './sweep-bar.js';
import { TodoRow } from './todo-row.js';
import { useSweep } from './use-sweep.js';

/**
 * The first entry is the status that the view starts with, so the order matters beyond the look of
 * the buttons.
 */
const STATUSES: ChoiceOption<TodoStatus | 'all'>[] = [
  { value: 'open', label: 'Open' },
  { value: 'done', label: 'Done' },
  { value: 'dismissed', label: 'Dismissed' },
  { value: 'all', label: 'All' },
];

/**
 * The type leaves out 'mobile', so to-dos from a phone have no filter of their own and are found
 * under 'All'. The first entry is the source at the start.
 */
const SOURCES: ChoiceOption<Exclude<TodoSource, 'mobile'> | 'all'>[] = [
  { value: 'all', label: 'All', title: 'Also what came from your phone ("mobile")' },
  { value: 'manual', label: 'Manual', title: 'Written by you' },
  { value: 'extracted', label: 'Extracted', title: 'Noted by assistants during your chats' },
  { value: 'mined', label: 'Mined', title: 'Found in old chats' },
];

/** What the user is doing now. */
export function TodosView() {
  /** What a search has led to, whether it is done or not. */
  const wanted = useNavigation(({ initialSection }) => initialSection) ?? '';
  // The wanted to-do may be done or dismissed, and a start with 'open' would hide it. Without one
  // the view starts with the first status, 'open'.
  const [status, setStatus] = useState(wanted ? 'all' : STATUSES[0]!.value);
  const [source, setSource] = useState(SOURCES[0]!.value);
  // One id for the whole list, so asking to edit a second row withdraws the request of the first.
  const [editedId, setEditedId] = useState<string | null>(null);
  const todos = useProfileList<TodoList, TodoStats>('/api/todos', { status, source, isWhole: wanted !== '' });
  const { list, stats, error, isLoading, reload, add } = todos;
  const items = list?.todos ?? [];
  // The hook runs in every view, as hooks may not be called conditionally. It gets the items shown
  // now and drops ticks whose to-do is no longer among them.
  const sweep = useSweep(items, todos);
  // Both filters must match. As the status starts with 'open', choosing 'Extracted' is then enough
  // to begin a sweep.
  const isSweeping = source === 'extracted' && status === 'open';

  // An error is shown above the rows and does not replace them. The empty state needs a list that
  // has arrived, and the loading state needs that there is none yet, so a failed first load is not
  // taken for an empty list.
  return (
    <Screen
      title="To-Dos"
      description={
        <>
          Action items you're working on right now — captured manually, or by AI assistants during active
          conversations.
        </>
      }
      actions={<RefreshButton isLoading={isLoading} onClick={reload} />}
    >
      <div className="flex flex-col gap-3">
        <AddField
          name="new-to-do"
          autoFocus
          label="New to-do"
          placeholder="Add a new to-do…"
          maxLength={TEXT_LIMITS.todo}
          onAdd={(text) => add({ text })}
        />
        <FilterBar label="Filter to-dos">
          <Choice label="Status:" options={withCounts(STATUSES, stats)} value={status} onChange={setStatus} />
          <Choice label="Source:" options={SOURCES} value={source} onChange={setSource} />
        </FilterBar>
      </div>
      {error && <RetryNotice onRetry={reload}>{error}</RetryNotice>}
      {items.length > 0 && (
        <RowList
          label="To-dos"
          bar={isSweeping && <SweepBar sweep={sweep} />}
          texts={items.map(({ text, notes }) => `${text} ${notes ?? ''}`)}
          wanted={wanted}
        >
          {items.map((todo) => (
            <TodoRow
              key={todo.id}
              todo={todo}
              actions={todos}
              isEdited={todo.id === editedId}
              onEdit={() => setEditedId(todo.id)}
              onEditEnd={() => setEditedId(null)}
              isTicked={sweep.ids.includes(todo.id)}
              onTick={isSweeping ? () => sweep.toggle(todo.id) : undefined}
            />
          ))}
        </RowList>
      )}
      <ShowMore shown={items.length} total={list?.count ?? 0} onMore={todos.showMore} />
      {list && items.length === 0 && (
        <EmptyState
          icon={<ListTodo />}
          title={
            status === 'open'
              ? 'No open to-dos. Add one above, or capture them in conversation.'
              : 'No to-dos in this view.'
          }
        />
      )}
      {!list && isLoading && <LoadingState />}
      <p className="text-ink-faint text-sm">
        Stay in your chats; your list comes with you. (Looking for older intentions? See{' '}
        <button type="button" className="whitespace-nowrap text-sun hover:underline" onClick={openIdeas}>
          {findIdeas()}
        </button>
        .)
      </p>
    </Screen>
  );
}

const openIdeas = () => openView('ideas');

/** The way to the ideas, as the navigation names it. */
function findIdeas(): string {
  // Looks for the group that holds the 'ideas' view, so the hint follows when the view moves to
  // another group or the group is renamed. A group labelled "Plans" would give "Plans → Ideas".
  const group = NAV_GROUPS.find(({ items }) => items.some(({ view }) => view === 'ideas'));
  return `${group?.label} → Ideas`;
}
