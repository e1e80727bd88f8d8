/*
 * Shows a list of letters beside the opened one, with search, kind filter, order and ticks, in a
 * state chosen from a menu. The chosen state decides how many letters are written and whether the
 * list gets items, an error or both. Letters flow from the stored array through filter and order
 * into the list, and their ids in that same order into the selection. Deleting and archiving both
 * drop letters from the stored array, from which the list, the counts and the detail are derived
 * again.
 */
import { Archive, Mail, StickyNote, Trash2 } from 'lucide-react';
import { useMemo, useState } from 'react';
import { Badge } from '../badge.js';
import { Button } from '../button.js';
import { Choice } from '../choice.js';
import { FilterBar } from '../filter-bar.js';
import { ItemList } from '../list/item-list.js';
import { ListDetail } from '../list/list-detail.js';
import { SelectionBar } from '../list/selection-bar.js';
import { useSelection } from '../list/use-selection.js';
import { RelativeTime } from '../relative-time.js';
import { Screen } from '../screen.js';
import { SearchField } from '../search-field.js';
import { Select } from '../select.js';
import { EmptyState } from '../states.js';
import { type Letter, writeLetters } from './sample-letters.js';

/**
 * The single source for both the menu options and the State type. The strings double as lookup
 * keys and are compared literally further down, so renaming one means changing those places too.
 */
const STATES = ['10,000', 'a few', 'none', 'loading', 'failed', 'outdated'] as const;
type State = (typeof STATES)[number];

/**
 * The chosen state is also the key of the inner component, so each change mounts a fresh one.
 * Without the key, the letters of the former state would stay, as they are written only on mount,
 * and so would the filters and the opened letter.
 */
export function ListPart() {
  const [state, setState] = useState<State>('10,000');
  return (
    <Screen
      isFilled
      title="Letters"
      description="A list beside its detail, with a search, filters and ticks."
      actions={
        <Select
          label="What there is"
          isLabelHidden
          value={state}
          options={STATES.map((value) => ({ value, label: value }))}
          onChange={(value) => setState(value as State)}
        />
      }
    >
      <Letters key={state} state={state} />
    </Screen>
  );
}

/**
 * The state stays the same for the life of one mount. "loading" passes null items without an
 * error, "failed" null items with an error, and "outdated" passes its 40 letters together with the
 * error, so old content and a failure can be seen at once. "none" passes an empty array, which is
 * not the same as null.
 */
function Letters({ state }: { state: State }) {
  // Runs on mount only. "10,000" gives 10,000 letters, "a few" 5 and "outdated" 40, while the
  // other states are not in the table and fall back to 0.
  const [letters, setLetters] = useState(() =>
    writeLetters({ '10,000': 10_000, 'a few': 5, outdated: 40 }[state as string] ?? 0),
  );
  // Holds the id and not the letter, so the detail is looked up again on each render and a deleted
  // letter cannot linger there.
  const [openId, setOpenId] = useState<string | null>(null);
  const [text, setText] = useState('');
  const [kind, setKind] = useState<'all' | Letter['kind']>('all');
  const [order, setOrder] = useState('newest');
  // Leaves the order alone, since it hides nothing. Both the filter bar and the empty list offer
  // this.
  const reset = () => {
    setText('');
    setKind('all');
  };

  // Kept between renders because filtering 10,000 letters is wasted work when only the opened
  // letter or a tick has changed. Both conditions must hold: with kind "note" and the text " Sea
  // ", only notes whose title contains "sea" in any case remain.
  const found = useMemo(() => {
    const matching = letters.filter(
      (letter) =>
        (kind === 'all' || letter.kind === kind) &&
        letter.title.toLowerCase().includes(text.trim().toLowerCase()),
    );
    // "newest" keeps the order in which the letters were written, so it relies on that order being
    // newest first. Reversing in place is fine here because filter has just made a new array; the
    // stored letters are not touched.
    return order === 'newest' ? matching : matching.reverse();
  }, [letters, kind, text, order]);
  // Follows the shown order and leaves out letters that are filtered away. The array stays the
  // same object until the matches change.
  const keys = useMemo(() => found.map(({ id }) => id), [found]);
  const selection = useSelection(keys);
  // Takes several ids so that the ticked letters go in one update; the row actions pass an array
  // of one.
  const remove = (ids: string[]) => setLetters(letters.filter(({ id }) => !ids.includes(id)));
  // Tells an empty result apart from an empty folder: when this is true the list offers to show
  // all, otherwise it invites to write a letter.
  const isFiltered = text !== '' || kind !== 'all';

  // Searched in all letters and not in the matches, so the opened letter stays readable when a
  // filter hides its row. Once it is deleted this is undefined, and the detail falls back to its
  // hint even though the id is still set.
  const open = letters.find(({ id }) => id === openId);
  return (
    <div className="flex h-full flex-col">
      <div className="border-line border-b px-6 py-3">
        <FilterBar label="Filter letters" onReset={isFiltered ? reset : undefined}>
          <SearchField
            label="Search letters"
            value={text}
            onChange={setText}
            resultsId="letters"
            isSmall
            className="w-64"
          />
          <Choice
            label="Kind"
            options={[
              { value: 'all', label: 'All', count: letters.length },
              { value: 'letter', label: 'Letters', count: letters.filter((l) => l.kind === 'letter').length },
              { value: 'note', label: 'Notes', count: letters.filter((l) => l.kind === 'note').length },
            ]}
            value={kind}
            onChange={setKind}
          />
          <Select
            label="Order"
            isLabelHidden
            isSmall
            value={order}
            options={[
              { value: 'newest', label: 'Newest first' },
              { value: 'oldest', label: 'Oldest first' },
            ]}
            onChange={setOrder}
          />
        </FilterBar>
      </div>
      <div className="min-h-0 flex-1">
        <ListDetail
          name="gallery-letters"
          label="Letters"
          openKey={open?.id ?? null}
          onClose={() => setOpenId(null)}
          list={
            <>
              <SelectionBar selection={selection}>
                <Button size="small" look="danger" onClick={() => remove(selection.keys)}>
                  <Trash2 /> Delete
                </Button>
              </SelectionBar>
              <ItemList
                id="letters"
                label="Letters"
                name="gallery-letters"
                query={`${text} ${kind} ${order}`}
                items={state === 'loading' || state === 'failed' ? null : found}
                itemKey={({ id }) => id}
                error={
                  state === 'failed' || state === 'outdated' ? 'The folder of letters cannot be read.' : null
                }
                onRetry={() => {}}
                openKey={openId}
                onOpen={({ id }) => setOpenId(id)}
                selection={selection}
                row={(letter) => ({
                  title: letter.title,
                  detail: letter.text,
                  icon: letter.kind === 'note' ? <StickyNote /> : <Mail />,
                  badge: letter.kind === 'note' && <Badge tone="violet">note</Badge>,
                  meta: <RelativeTime time={letter.writtenAt} />,
                  actions: [
                    { label: 'Archive', icon: <Archive />, onSelect: () => remove([letter.id]) },
                    {
                      label: 'Delete',
                      icon: <Trash2 />,
                      isDanger: true,
                      shortcut: 'Delete',
                      // Removes this row's letter alone, even when others are ticked; the ticked
                      // ones go through the selection bar.
                      onSelect: () => remove([letter.id]),
                    },
                  ],
                })}
                empty={
                  isFiltered ? (
                    <EmptyState title="No letter fits" action={<Button onClick={reset}>Show all</Button>} />
                  ) : (
                    <EmptyState
                      icon={<Mail />}
                      title="No letters yet"
                      hint="What you write and receive will be listed here."
                      action={<Button look="primary">Write a letter</Button>}
                    />
                  )
                }
              />
            </>
          }
          detail={
            open ? (
              <article className="flex flex-col gap-4 px-8 py-6">
                <h2 className="break-words font-semibold text-xl">{open.title}</h2>
                <p className="max-w-prose text-ink-soft">{open.text || 'This letter is empty.'}</p>
              </article>
            ) : (
              <EmptyState icon={<Mail />} title="Select a letter to read it here" />
            )
          }
        />
      </div>
    </div>
  );
}
