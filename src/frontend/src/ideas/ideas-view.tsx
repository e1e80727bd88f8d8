/*
 * Shows the user's ideas with a field to add one, filters by status and source, and the models'
 * proposals beside or below the list. The filters are local state and go to the list hook, which
 * supplies the rows, the counts, the error and the functions that change ideas. The same hook
 * result is passed to each row as its actions. If the user was led here to find a certain text,
 * the view starts with every status, so that the text can be found whatever its idea's status.
 */
import { Lightbulb } from 'lucide-react';
import { useState } from 'react';
import { useFirstLoad } from '#lib/server/use-answer.js';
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
import { useNavigation } from '#lib/window/navigation.js';
import type { IdeaList, IdeaSource, IdeaStats, IdeaStatus } from '#shared/plans/ideas.js';
import { TEXT_LIMITS } from '#shared/texts/text-limits.js';
import { IdeaRow } from './idea-row.js';
import { Proposals } from './proposals/proposals.js';

/**
 * The first entry is where the view starts without a search, so moving it changes the default.
 */
const STATUSES: ChoiceOption<IdeaStatus | 'all'>[] = [
  { value: 'open', label: 'Open' },
  { value: 'built', label: 'Built' },
  { value: 'shelved', label: 'Shelved' },
  { value: 'dismissed', label: 'Dismissed' },
  { value: 'all', label: 'All' },
];

/**
 * The type shuts 'proposed' out of the choices, so ideas of that source have no filter of their
 * own and show up under 'All'.
 */
const SOURCES: ChoiceOption<Exclude<IdeaSource, 'proposed'> | 'all'>[] = [
  { value: 'all', label: 'All', title: 'Also what a model suggested and you approved ("proposed")' },
  { value: 'manual', label: 'Manual', title: 'Written by you' },
  { value: 'extracted', label: 'Extracted', title: 'Noted by assistants during your chats' },
  { value: 'mined', label: 'Mined', title: 'Found in old chats' },
];

/** What the user may take up again one day. */
export function IdeasView() {
  /** What a search has led to, whatever became of it. */
  const wanted = useNavigation(({ initialSection }) => initialSection) ?? '';
  // The initial value counts on the first render alone: if `wanted` changes while the view stays
  // mounted, the chosen status stays as it is. Starting from 'open' would hide a built idea that
  // the search had led to.
  const [status, setStatus] = useState(wanted ? 'all' : STATUSES[0]!.value);
  const [source, setSource] = useState(SOURCES[0]!.value);
  // A single id, so at most one row is marked as edited; choosing to edit another row replaces it.
  const [editedId, setEditedId] = useState<string | null>(null);
  // `isWhole` is true exactly when there is something to look for. Otherwise the list may come in
  // portions, which is what "show more" below is for.
  const ideas = useProfileList<IdeaList, IdeaStats>('/api/ideas', { status, source, isWhole: wanted !== '' });
  const { list, stats, error, isLoading, reload, add } = ideas;
  const isFirstLoad = useFirstLoad(isLoading);
  // Empty both before the list is there and when nothing matches, so the states below look at
  // `list` as well.
  const items = list?.ideas ?? [];

  // With a list but no rows, the empty state appears; with no list and a load under way, the
  // loading state. If loading has failed without a list, the notice stands alone. The search texts
  // are made from the same items in the same order as the rows, and the two must stay in step.
  return (
    <Screen
      title="Ideas"
      description={
        <>
          Things you once imagined building, exploring, or trying — surfaced from your conversation history or
          captured as you go. A place to ask <em>"did I ever build that? do I still want to?"</em>
        </>
      }
      actions={<RefreshButton isLoading={isLoading} onClick={reload} />}
    >
      {/* Where there is room, what models propose stands beside the user's own ideas, else below them. */}
      <div className="grid grid-cols-1 items-start gap-6 @4xl:grid-cols-[minmax(0,1fr)_minmax(19rem,32%)]">
        <div className="flex min-w-0 flex-col gap-6">
          <div className="flex flex-col gap-3">
            <AddField
              name="new-idea"
              autoFocus
              label="New idea"
              placeholder="Capture an idea…"
              maxLength={TEXT_LIMITS.idea}
              onAdd={(summary) => add({ summary })}
            />
            <FilterBar label="Filter ideas">
              <Choice
                label="Status:"
                options={withCounts(STATUSES, stats)}
                value={status}
                onChange={setStatus}
              />
              <Choice label="Source:" options={SOURCES} value={source} onChange={setSource} />
            </FilterBar>
          </div>
          {error && <RetryNotice onRetry={reload}>{error}</RetryNotice>}
          {items.length > 0 && (
            <RowList
              label="Ideas"
              texts={items.map(({ summary, theme }) => `${summary} ${theme ?? ''}`)}
              wanted={wanted}
            >
              {items.map((idea) => (
                <IdeaRow
                  key={idea.id}
                  idea={idea}
                  actions={ideas}
                  isEdited={idea.id === editedId}
                  onEdit={() => setEditedId(idea.id)}
                  onEditEnd={() => setEditedId(null)}
                />
              ))}
            </RowList>
          )}
          <ShowMore shown={items.length} total={list?.count ?? 0} onMore={ideas.showMore} />
          {list && items.length === 0 && (
            <EmptyState
              icon={<Lightbulb />}
              title={
                status === 'open'
                  ? 'No open ideas yet. Capture one above, or mine your history.'
                  : 'No ideas in this view.'
              }
            />
          )}
          {!list && isLoading && <LoadingState />}
        </div>
        {/* On its place at once: where it stands below the list, that would push it away. */}
        {!isFirstLoad && <Proposals />}
      </div>
    </Screen>
  );
}
