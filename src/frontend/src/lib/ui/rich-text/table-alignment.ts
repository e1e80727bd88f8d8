import { Table } from '@tiptap/extension-table';
import { selectedRect } from '@tiptap/pm/tables';

/** A new row is aligned like the one above it, so that a price stands right below the others. */
export const AlignedTable = Table.extend({
  addCommands() {
    const commands = this.parent?.() ?? {};
    return {
      ...commands,
      addRowAfter: () => (props) => {
        const isAdded = commands.addRowAfter!()(props);
        if (!isAdded || !props.dispatch) return isAdded;
        // Asked for its transaction, the state takes in the new row.
        const { tr } = props.state;
        const { map, table, tableStart, bottom } = selectedRect(props.state);
        for (let column = 0; column < map.width; column++) {
          const place = bottom * map.width + column;
          const [above, own] = [map.map[place - map.width]!, map.map[place]!];
          const { align } = table.nodeAt(above)!.attrs;
          if (align && own !== above) tr.setNodeAttribute(tableStart + own, 'align', align);
        }
        return true;
      },
    };
  },
});

/** Office programs align the paragraph within a cell, where a column goes by its cells. */
export function alignCells(body: HTMLElement): void {
  for (const cell of body.querySelectorAll<HTMLElement>('td, th')) {
    const lines = [...cell.querySelectorAll<HTMLElement>('p, div')];
    const align = lines.map((line) => line.style.textAlign || line.getAttribute('align')).find(Boolean);
    if (!align) continue;
    cell.style.textAlign = align;
    for (const line of lines) {
      line.style.textAlign = '';
      line.removeAttribute('align');
    }
  }
}
