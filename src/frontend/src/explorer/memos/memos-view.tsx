/*
 * Shows the memos as a searchable list beside the open one, with a button that has more of them
 * written. The memos come from the server by way of useSummingUp, which holds new ones back while
 * it works. A memo handed over by navigation is put on top if the list lacks it, the query narrows
 * the joined list, and the open memo is chosen from the result by its key. The reader reports
 * changes and deletions back, because a linked memo lives in local state that a reload of the list
 * does not touch.
 */
import { StickyNote } from 'lucide-react';
import { useMemo, useState } from 'react';
import { useAnswer } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { ListDetail } from '#lib/ui/list/list-detail.js';
import { useChosen } from '#lib/ui/list/use-chosen.js';
import { Screen } from '#lib/ui/screen.js';
import { EmptyState, ErrorState } from '#lib/ui/states.js';
import { useNavigation } from '#lib/window/navigation.js';
import type { Memo, MemoList } from '#shared/memory/memos.js';
import { createTextFilter } from '#shared/texts/fold-text.js';
import { MemoListPanel, memoKey } from './memo-list-panel.js';
import { MemoReader } from './memo-reader.js';
import { useSummingUp } from './use-summing-up.js';

/**
 * One shared array keeps its identity between renders. A fresh one each time would make the
 * useMemo below work out the list again in every render.
 */
const NO_MEMOS: Memo[] = [];

/** What was summed up of past conversations. */
export function MemosView() {
  const { data, error, reload } = useAnswer<MemoList>('/api/list-memos?all=1');
  const summingUp = useSummingUp(data?.memos);
  // Until the memos are loaded, shown is undefined.
  const listed = summingUp.shown ?? NO_MEMOS;
  const [query, setQuery] = useState('');
  const initialMemo = useNavigation((navigation) => navigation.initialMemo);
  // A link may lead to one that is not listed, being too old.
  const [linked, setLinked] = useState(initialMemo);
  // The linked memo is added only if its id is not listed, so that it does not stand there twice.
  // The query applies to it like to the others.
  const memos = useMemo(() => {
    const isListed = !linked || listed.some(({ id }) => id === linked.id);
    return findMemos(isListed ? listed : [linked, ...listed], query);
  }, [listed, linked, query]);
  const open = useChosen(memos, memoKey, initialMemo && memoKey(initialMemo));
  const [handedOver, setHandedOver] = useState(initialMemo);
  // Another link may come while the screen is open.
  if (initialMemo !== handedOver) {
    // State set while rendering makes React render again at once. Without this line the condition
    // would stay true, and that would not end.
    setHandedOver(initialMemo);
    if (initialMemo) {
      setLinked(initialMemo);
      // A query left over from before could filter out the memo that the link leads to.
      setQuery('');
      open.choose(memoKey(initialMemo));
    }
  }
  const shownMemo = open.shown;
  // While the first answer is awaited this is true, so the panel is there already and gets null
  // for its memos. Once loaded, it takes a listed or a linked memo; an error without data and
  // without a link makes it false.
  const isListed = linked || (data ? listed.length > 0 : !error);
  return (
    <Screen
      title="Memos"
      answers={[{ data, error, reload }]}
      description="What was said in your conversations, summed up by a model."
      actions={isListed && data && <SumUpButton {...summingUp} />}
      isFilled
    >
      {!data && error && (
        <ErrorState title="Your memos could not be loaded" message={error} onRetry={reload} />
      )}
      {data && listed.length === 0 && !linked && (
        <EmptyState
          icon={<StickyNote />}
          title="No memos yet"
          hint="A model sums up your conversations month by month, so that you need not read them again."
          action={<SumUpButton {...summingUp} isFirst />}
        />
      )}
      {isListed && (
        <ListDetail
          name="memos"
          label="Memos"
          list={
            <MemoListPanel
              memos={data || linked ? memos : null}
              query={query}
              onQuery={setQuery}
              openMemo={shownMemo}
              onOpen={(memo) => open.choose(memoKey(memo))}
            />
          }
          openKey={shownMemo && memoKey(shownMemo)}
          isUnasked={open.isUnasked}
          onClose={open.close}
          detail={
            shownMemo ? (
              <MemoReader
                key={shownMemo.id}
                memo={shownMemo}
                onChanged={(memo) => linked?.id === memo.id && setLinked(memo)}
                query={query}
                onDeleted={() => setLinked(null)}
              />
            ) : (
              memos.length > 0 && (
                <EmptyState title="Choose a memo" hint="It shows here with all of its text." />
              )
            )
          }
        />
      )}
    </Screen>
  );
}

/**
 * A blank query gives back the same array. Otherwise the tags are searched along with the content,
 * and a memo without tags counts as having an empty list.
 */
function findMemos(memos: readonly Memo[], query: string): readonly Memo[] {
  if (!query.trim()) return memos;
  const isFound = createTextFilter(query);
  return memos.filter(({ content, tags = [] }) => isFound(content, ...tags));
}

type SumUpButtonProps = ReturnType<typeof useSummingUp> & { isFirst?: boolean };

/**
 * Work under way decides the label before isFirst does. While a start is only being prepared, the
 * button is busy but keeps its words.
 */
function SumUpButton({ isUnderWay, isStarting, start, isFirst }: SumUpButtonProps) {
  return (
    <Button
      look={isFirst ? 'primary' : 'secondary'}
      isBusy={isUnderWay || isStarting}
      title="A model reads what no memo tells of yet, which costs a little"
      onClick={start}
    >
      {isUnderWay ? 'Summing up…' : isFirst ? 'Sum up my conversations' : 'Sum up more'}
    </Button>
  );
}
