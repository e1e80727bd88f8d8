type Cell = { columns: number; rows: number };

/** How many columns remain of each cell of a table without those that are hidden. Spreadsheets tell that only above the rows. */
export function countShownColumns(rows: Cell[][], hiddenColumns: boolean[]): number[][] {
  /** How many more rows each column is taken by a cell from above. */
  const taken: number[] = [];
  return rows.map((cells) => {
    let column = 0;
    const passTaken = () => {
      for (; taken[column]; column++) taken[column]! -= 1;
    };
    const counts = cells.map((cell) => {
      passTaken();
      const start = column;
      while (column < start + cell.columns) taken[column++] = cell.rows - 1;
      return cell.columns - hiddenColumns.slice(start, column).filter(Boolean).length;
    });
    passTaken();
    return counts;
  });
}
