import { type ReactNode, useState } from 'react';
import { ItemList } from '#lib/ui/list/item-list.js';
import type { RowContent } from '#lib/ui/list/item-row.js';
import { ListDetail } from '#lib/ui/list/list-detail.js';

type RecordReaderProps<Item> = {
  /** The width of the list is remembered under this name. */
  name: string;
  label: string;
  items: readonly Item[];
  itemKey: (item: Item) => string;
  row: (item: Item) => RowContent;
  error?: string | null;
  onRetry?: () => void;
  /** Stands above both, such as a search field. */
  above?: ReactNode;
  /** Stands in place of the items when there are none. */
  empty?: ReactNode;
  children: (open: Item) => ReactNode;
};

/** Records at the left, and beside them the one that is read: the first, until the user chooses another. */
export function RecordReader<Item>({
  name,
  label,
  items,
  itemKey,
  row,
  error,
  onRetry,
  above,
  empty,
  children,
}: RecordReaderProps<Item>) {
  const [chosenKey, setChosenKey] = useState<string | null>(null);
  const chosen = items.find((item) => itemKey(item) === chosenKey);
  const open = chosen ?? items[0];
  return (
    // So high that the window does not scroll: both parts do by themselves.
    <div className="flex h-[calc(100vh-15.5rem)] min-h-96 @max-3xl:h-[calc(100vh-18rem)] flex-col gap-3">
      {above}
      {items.length === 0 ? (
        empty
      ) : (
        <div className="min-h-0 flex-1 overflow-hidden rounded-lg border border-line bg-panel">
          <ListDetail
            name={name}
            label={label}
            startWidth={340}
            openKey={open ? itemKey(open) : null}
            isUnasked={!chosen}
            onClose={() => setChosenKey(null)}
            list={
              <ItemList
                label={label}
                items={items}
                itemKey={itemKey}
                openKey={open ? itemKey(open) : null}
                onOpen={(item) => setChosenKey(itemKey(item))}
                row={row}
                error={error}
                onRetry={onRetry}
                empty={null}
              />
            }
            detail={open && children(open)}
          />
        </div>
      )}
    </div>
  );
}
