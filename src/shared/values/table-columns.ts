type Cell = { columns: number; rows: number };

/** In which column each cell of a table begins: some reach over several columns, or into the rows below. */
export function placeCells(rows: Cell[][]): number[][] {
  /** How many more rows each column is taken by a cell from above. */
  const taken: number[] = [];
  return rows.map((cells) => {
    let column = 0;
    const passTaken = () => {
      for (; taken[column]; column++) taken[column]! -= 1;
    };
    const places = cells.map((cell) => {
      passTaken();
      const start = column;
      while (column < start + cell.columns) taken[column++] = cell.rows - 1;
      return start;
    });
    passTaken();
    return places;
  });
}

/** How many columns remain of each cell of a table without those that are hidden. Spreadsheets tell that only above the rows. */
export function countShownColumns(rows: Cell[][], hiddenColumns: boolean[]): number[][] {
  return placeCells(rows).map((places, row) =>
    places.map((start, cell) => {
      const { columns } = rows[row]![cell]!;
      return columns - hiddenColumns.slice(start, start + columns).filter(Boolean).length;
    }),
  );
}
