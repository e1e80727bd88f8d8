import { type KeyboardEvent, type ReactNode, useMemo } from 'react';
import { ErrorState, LoadingState } from '../states.js';
import { useIsBesideDetail } from './beside-detail.js';
import { ItemRow, type RowContent } from './item-row.js';
import { ReloadNotice } from './reload-notice.js';
import { RowsFrame } from './rows-frame.js';
import { useOpenAtRest } from './use-open-at-rest.js';
import { useRows } from './use-rows.js';
import type { Selection } from './use-selection.js';

type ItemListProps<Item> = {
  label: string;
  /** By this id a search field finds the list. */
  id?: string;
  /** A list with a name is scrolled to where the user left it when it comes back. */
  name?: string;
  /** What the items were chosen by, such as the text of a search. With another one the list begins at its top. */
  query?: string;
  /** Null until the items are loaded. */
  items: readonly Item[] | null;
  itemKey: (item: Item) => string;
  row: (item: Item) => RowContent;
  /** The item that is open, mostly beside the list. */
  openKey?: string | null;
  onOpen?: (item: Item) => void;
  /** Gives each row a box to tick. */
  selection?: Selection;
  error?: string | null;
  onRetry?: () => void;
  /** Stands in place of a list without items. */
  empty: ReactNode;
  className?: string;
};

/**
 * Items to choose from, in any number: a click or Enter opens one, the arrow keys move, Space ticks, and the Tab key
 * leads to the buttons of the row, whose shortcuts work as keys. It scrolls by itself, so it needs a height from around
 * it.
 */
export function ItemList<Item>({
  label,
  id,
  name,
  query,
  items,
  itemKey,
  row,
  openKey = null,
  onOpen,
  selection,
  error,
  onRetry,
  empty,
  className,
}: ItemListProps<Item>) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: an item's key never changes
  const keys = useMemo(() => (items ?? []).map(itemKey), [items]);
  const rows = useRows({ keys, openKey, rowHeight: 56, name, query });
  const opensByArrows = useIsBesideDetail();
  const rest = useOpenAtRest((key) => {
    // The window may have become too narrow for both since the key was pressed.
    if (opensByArrows && keys.includes(key)) open(keys.indexOf(key));
  });

  function open(index: number) {
    rest.stop();
    rows.expectOpen(index);
    onOpen?.(items![index]!);
  }

  if (!items) return error ? <ErrorState message={error} onRetry={onRetry} /> : <LoadingState />;
  const notice = error && <ReloadNotice message={error} onRetry={onRetry} />;
  if (items.length === 0) {
    return (
      <>
        {notice}
        {empty}
      </>
    );
  }

  const onKey = ({ key, shiftKey, ctrlKey, metaKey }: KeyboardEvent, index: number) => {
    if (key === ' ' && selection) selection.toggle(keys[index]!, shiftKey);
    else if (key === 'a' && (ctrlKey || metaKey) && selection) selection.selectAll();
    else if (key === 'Enter' || key === ' ') open(index);
    else return false;
    return true;
  };

  return (
    <>
      {notice}
      <RowsFrame
        rows={rows}
        id={id}
        role="grid"
        label={label}
        isMultiple={selection !== undefined}
        actions={(index) => row(items[index]!).actions ?? []}
        onMoved={(index) => opensByArrows && rest.start(keys[index]!)}
        onKey={onKey}
        className={className}
      >
        {(index, rowId) => {
          const key = keys[index]!;
          const content = row(items[index]!);
          return (
            <>
              {content.heading && (
                <div className="px-3 pt-4 pb-1 font-medium text-ink-faint text-xs">{content.heading}</div>
              )}
              <ItemRow
                id={rowId}
                index={index}
                content={content}
                isOpen={key === openKey}
                isCursor={index === rows.cursor}
                isTicked={selection?.has(key)}
                onTick={selection && ((upToHere) => selection.toggle(key, upToHere))}
                onOpen={() => {
                  rows.moveTo(index);
                  open(index);
                }}
              />
            </>
          );
        }}
      </RowsFrame>
    </>
  );
}
