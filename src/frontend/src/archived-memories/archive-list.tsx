import { Archive, RotateCcw, Trash2 } from 'lucide-react';
import { useMemo, useState } from 'react';
import { getJson } from '#lib/server/api.js';
import { useAnswer, useLastAnswer } from '#lib/server/use-answer.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { Button } from '#lib/ui/button.js';
import { RowList } from '#lib/ui/list/row-list.js';
import { SelectionBar } from '#lib/ui/list/selection-bar.js';
import { useSelection } from '#lib/ui/list/use-selection.js';
import { Pager } from '#lib/ui/pager.js';
import { RetryNotice } from '#lib/ui/retry-notice.js';
import { EmptyState, ErrorState, LoadingState } from '#lib/ui/states.js';
import { confirm } from '#lib/window/confirm.js';
import { openView } from '#lib/window/navigation.js';
import { useSettled } from '#lib/work/use-settled.js';
import type { ArchivedIds, ArchivedMemories } from '#shared/memory/archived-memories.js';
import { type ArchiveFilter, ArchiveFilters, NO_FILTER } from './archive-filters.js';
import { ArchivedMemoryRow } from './archived-memory-row.js';
import { ARCHIVE_PATH, countMemories, deleteMemories, restoreMemories } from './change-archive.js';
import { ArchiveReviewCard } from './review/archive-review-card.js';

const PAGE_SIZE = 50;

export function ArchiveList() {
  const [filter, setFilter] = useState<ArchiveFilter>(NO_FILTER);
  const [page, setPage] = useState(1);
  const wanted = { ...filter, text: useSettled(filter.text).trim() };
  const { attempt, isRunning } = useAttempts<'restore' | 'delete' | 'select'>();
  const isBusy = isRunning();
  const { data, error, reload } = useAnswer<ArchivedMemories>(pathOf(wanted, page));
  const shown = useLastAnswer(data);
  // Once the user has chosen all that the filter finds, also what stands on other pages.
  const [everyId, setEveryId] = useState<readonly string[]>([]);
  const pageIds = useMemo(() => (shown?.entries ?? []).map(({ id }) => id), [shown]);
  const keys = useMemo(() => [...new Set([...everyId, ...pageIds])], [everyId, pageIds]);
  const selection = useSelection(keys);

  if (!shown)
    return error ? (
      <ErrorState title="The archive could not be loaded" message={error} onRetry={reload} />
    ) : (
      <LoadingState />
    );

  const pageCount = Math.ceil(shown.total / PAGE_SIZE);

  const selectEvery = () =>
    attempt(
      'The memories could not be selected',
      async () => {
        const { ids } = await getJson<ArchivedIds>(pathOf(wanted, page, '/ids'));
        setEveryId(ids);
        selection.select(ids);
      },
      'select',
    );
  const restore = async (ids: readonly string[]) => {
    await attempt('Restore failed', () => restoreMemories(ids, shown.entries), 'restore');
    setEveryId([]);
  };
  const remove = async (ids: readonly string[]) => {
    const isMeant = await confirm({
      title: `Delete ${countMemories(ids.length)} for good?`,
      message: `This cannot be undone. In the archive ${ids.length === 1 ? 'it harms nobody: no search finds it' : 'they harm nobody: no search finds them'}.`,
      confirmLabel: 'Delete',
      isDestructive: true,
    });
    if (!isMeant) return;
    await attempt('Delete failed', () => deleteMemories(ids), 'delete');
    setEveryId([]);
  };

  const isArchiveEmpty = Object.keys(shown.facets.reasons).length === 0;
  const notice = error && <RetryNotice onRetry={reload}>This list may be out of date. {error}</RetryNotice>;
  if (isArchiveEmpty) {
    return (
      <>
        {notice}
        <EmptyState
          icon={<Archive />}
          title="The archive is empty"
          hint="The Dream Cycle puts here what is empty, repeated or worth nothing. You can bring back whatever you miss."
          action={<Button onClick={() => openView('tasks')}>See when it runs</Button>}
        />
      </>
    );
  }
  return (
    <section aria-label="Archive" className="flex flex-col gap-4">
      <ArchiveReviewCard />
      <ArchiveFilters
        filter={filter}
        facets={shown.facets}
        found={shown.found}
        onChange={(next) => {
          setFilter(next);
          setPage(1);
          setEveryId([]);
          // Ticks that are out of sight would come back with their rows, and nobody would think of them.
          selection.clear();
        }}
      />
      <p role="status" className="sr-only">
        {countMemories(shown.total)}
      </p>
      {notice}
      {shown.entries.length === 0 ? (
        <EmptyState title="Nothing in the archive matches" />
      ) : (
        <RowList
          label="Archived memories"
          bar={
            <SelectionBar selection={selection}>
              {selection.keys.length === pageIds.length && shown.total > pageIds.length && (
                <Button
                  size="small"
                  look="quiet"
                  isBusy={isRunning('select')}
                  disabled={isBusy}
                  onClick={selectEvery}
                >
                  Select all {countMemories(shown.total)}
                </Button>
              )}
              <Button
                size="small"
                isBusy={isRunning('restore')}
                disabled={isBusy}
                onClick={() => restore(selection.keys)}
              >
                <RotateCcw /> Restore
              </Button>
              <Button
                look="danger"
                size="small"
                isBusy={isRunning('delete')}
                disabled={isBusy}
                onClick={() => remove(selection.keys)}
              >
                <Trash2 /> Delete
              </Button>
            </SelectionBar>
          }
        >
          {shown.entries.map((memory) => (
            <ArchivedMemoryRow
              key={memory.id}
              memory={memory}
              isTicked={selection.has(memory.id)}
              isBusy={isBusy}
              onTick={(upToHere) => selection.toggle(memory.id, upToHere)}
              onRestore={() => restore([memory.id])}
              onDelete={() => remove([memory.id])}
            />
          ))}
        </RowList>
      )}
      <Pager label="the archive" page={page} pageCount={pageCount} onChange={setPage} />
    </section>
  );
}

function pathOf({ reason, type, text }: ArchiveFilter, page: number, part = ''): string {
  const query = new URLSearchParams({
    offset: String((page - 1) * PAGE_SIZE),
    limit: String(PAGE_SIZE),
    ...(reason && { reason }),
    ...(type && { type }),
    ...(text && { q: text }),
  });
  return `${ARCHIVE_PATH}${part}?${query}`;
}
