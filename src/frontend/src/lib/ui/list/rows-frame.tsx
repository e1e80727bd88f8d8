import { type MouseEvent, type ReactNode, useId, useState } from 'react';
import { classNames } from '../class-names.js';
import { PointerMenu } from '../pointer-menu.js';
import { createKeyHandler, type RowKeys } from './row-keys.js';
import type { Rows } from './use-rows.js';

type RowsFrameProps = RowKeys & {
  rows: Rows;
  /** By this id a search field finds the list. */
  id?: string;
  role: 'grid' | 'tree';
  label: string;
  isMultiple?: boolean;
  className?: string;
  /** A row, which must bear the given id. */
  children: (index: number, id: string) => ReactNode;
};

/** The scrolling element around the rows of a list or tree, with their keys and menus. */
export function RowsFrame({
  rows,
  id,
  role,
  label,
  isMultiple,
  className,
  children,
  ...keys
}: RowsFrameProps) {
  const { scroller, virtualizer, cursor } = rows;
  const rowId = useId();
  const [request, setRequest] = useState<{ index: number; x: number; y: number } | null>(null);

  const openMenu = (event: MouseEvent) => {
    const target = event.target as Element;
    // Where the user writes, the browser's own menu corrects spelling and pastes.
    if (target.closest('input:not([type=checkbox])')) return;
    const pressed = target.closest('[data-index]');
    // The menu key means the row under the cursor, and its event comes from the element with the focus.
    const row =
      pressed ?? (event.button !== 2 && scroller.current?.querySelector(`[data-index="${cursor}"]`));
    if (!row) return;
    const index = Number(row.getAttribute('data-index'));
    if (keys.actions(index).length === 0) return;
    event.preventDefault();
    const { left: x, bottom: y } = row.getBoundingClientRect();
    rows.moveTo(index);
    setRequest(pressed ? { index, x: event.clientX, y: event.clientY } : { index, x, y });
  };

  return (
    <>
      {/* biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useAriaPropsSupportedByRole: it is a grid or a tree */}
      <div
        ref={scroller}
        id={id}
        data-rows
        tabIndex={0}
        role={role}
        aria-label={label}
        aria-multiselectable={isMultiple}
        aria-rowcount={role === 'grid' ? virtualizer.options.count : undefined}
        aria-activedescendant={cursor >= 0 ? `${rowId}${cursor}` : undefined}
        onKeyDown={createKeyHandler(rows, keys)}
        onContextMenu={openMenu}
        className={classNames(
          'group/rows fades-below min-h-0 flex-1 overflow-y-auto outline-none',
          className,
        )}
      >
        <div role="presentation" className="relative" style={{ height: virtualizer.getTotalSize() }}>
          {virtualizer.getVirtualItems().map(({ key, index, start }) => (
            <div
              key={key}
              ref={virtualizer.measureElement}
              role="presentation"
              data-index={index}
              onPointerDown={() => rows.standOn(index)}
              className="absolute inset-x-0 top-0"
              style={{ transform: `translateY(${start}px)` }}
            >
              {children(index, `${rowId}${index}`)}
            </div>
          ))}
        </div>
      </div>
      {/* Beside the list, as the keys pressed in a menu would else reach the list as well. */}
      {request && (
        <PointerMenu
          {...request}
          entries={keys.actions(request.index)}
          onClose={() => {
            setRequest(null);
            scroller.current?.focus();
          }}
        />
      )}
    </>
  );
}
