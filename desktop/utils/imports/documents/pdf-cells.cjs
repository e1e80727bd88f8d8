// Stands in front of `pdf-worker.cjs`, in the same thread.

/** The width of a gap between two cells of a table, as a part of the height of a letter. Words are closer, sentences less so. */
const CELL_GAP = 0.75;
const CELL_GAP_BEHIND_SENTENCE = 1.5;
/** Where a text fills its lines, all gaps of a line are about as wide; they are wider between sentences. */
const SAME_WIDTH = 0.1;
const WIDEST_WORD_GAP = 1;
const SENTENCE_GAP = 2.2;
/** In points. */
const SAME_EDGE = 1;
/** So far apart stands at most a list's label from its item. */
const WIDEST_INDENT = 3;
const LIST_LABEL = /^(?:[^\p{L}\p{N}]|\(?[\p{L}\p{N}.]{1,6}[.)])$/u;
/** With fewer, no value passes for that of another column; and many a page has two columns of text. */
const FEWEST_COLUMNS = 3;
/** What is longer may be a line in a column of text. */
const LONGEST_VALUE = 20;
/** So many lines of a table may hold nothing but the rest of a long cell. */
const MOST_SINGLE_LINES = 4;

/**
 * The reader of the file puts a blank between two cells, and a value behind an empty one would stand below the wrong title.
 * Here, a row has a tab for each column that it passes. All other text stays as it is.
 */
// biome-ignore lint/correctness/noUnusedVariables: the worker calls it
function partCells(letters, readBox) {
  let lines = [];
  let singleLines = 0;
  for (let start = 0, end; start < letters.length; start = end + 1) {
    for (end = start; end < letters.length && letters[end] !== '\r' && letters[end] !== '\n'; ) end++;
    if (end === start) continue;
    const gaps = readGaps(letters, start, end, readBox);
    const isItem = isListItem(letters, start, gaps);
    const isRow = !isItem && gaps.some(({ isWide }) => isWide);
    singleLines = isRow ? 0 : singleLines + 1;
    if (singleLines > MOST_SINGLE_LINES) {
      writeTabs(lines, letters, readBox);
      lines = [];
    } else if (isRow || lines.length > 0) lines.push({ start, end, gaps: isItem ? [] : gaps });
  }
  writeTabs(lines, letters, readBox);
}

function isListItem(letters, start, gaps) {
  const [first, ...others] = gaps.filter(({ isWide }) => isWide);
  return (
    first !== undefined &&
    others.length === 0 &&
    first.width < WIDEST_INDENT &&
    LIST_LABEL.test(letters.slice(start, first.place).join(''))
  );
}

function readGaps(letters, start, end, readBox) {
  const gaps = [];
  const findBlank = (from) => letters.indexOf(' ', from);
  for (let place = findBlank(start + 1); place > 0 && place < end - 1; place = findBlank(place + 1)) {
    let [before, next] = [place - 1, place + 1];
    while (letters[before] === '') before--;
    while (letters[next] === '') next++;
    // The dots between a title and its page.
    if (letters[before] === '.' && letters[next] === '.') return [];
    // Several blanks were typed, and show by themselves what stands apart.
    if (letters[next] === ' ' || letters[before] === ' ') continue;
    const { right: left } = readBox(before);
    const { left: right, height } = readBox(next);
    const width = (right - left) / height;
    const leastWidth = /[.:;!?]/.test(letters[before]) ? CELL_GAP_BEHIND_SENTENCE : CELL_GAP;
    gaps.push({ place, left, right, width, isWide: width > leastWidth });
  }
  return gaps;
}

function writeTabs(lines, letters, readBox) {
  if (isFilledText(lines, letters, readBox)) return;
  const rows = lines.map((line) => listCells(line, readBox));
  const columns = findColumns(rows);
  if (columns.length < FEWEST_COLUMNS) return;
  for (const row of rows) {
    const cells = row.flatMap((cell) => partTitles(cell, columns));
    if (row.length === 1 && cells.length < FEWEST_COLUMNS) continue;
    let reached = 0;
    for (const { place, places } of cells) {
      const passed = places[0] - reached;
      if (passed > 0) letters[place] = '\t'.repeat(passed) + letters[place].trimStart();
      reached = places[0] ?? reached;
    }
  }
}

/** Numbers are often as far apart in a table, too, and so are its titles where they are wider than all below them. */
function isFilledText(lines, letters, readBox) {
  const rights = lines.map(({ end }) => readBox(end - 1).right);
  const isFilled = lines.flatMap(({ start, end, gaps }, line) => {
    if (!gaps.some(({ isWide }) => isWide)) return [];
    const words = letters.slice(start, end).join('').split(' ');
    if (words.filter((word) => /\d/.test(word)).length >= words.length / 2) return false;
    // Two words say nothing by their gap, but they end where the other lines do.
    if (gaps.length === 1)
      return rights.some((right, other) => other !== line && Math.abs(right - rights[line]) < SAME_EDGE);
    const widths = gaps.map(({ width }) => width);
    const [least, most] = [Math.min(...widths), Math.max(...widths)];
    return most - least < SAME_WIDTH || (least < WIDEST_WORD_GAP && most < SENTENCE_GAP * least);
  });
  return isFilled.filter(Boolean).length > isFilled.length / 2;
}

/** What stands between the wide gaps of a line, each with its words. */
function listCells({ start, end, gaps }, readBox) {
  const cells = [];
  let word = { place: start, left: readBox(start).left };
  let words = [word];
  for (const { place, left, right, isWide } of [
    ...gaps,
    { place: end, left: readBox(end - 1).right, isWide: true },
  ]) {
    word.right = left;
    if (isWide) {
      cells.push({ ...words[0], right: left, words, length: place - words[0].place });
      words = [];
    }
    word = { place, left: right };
    words.push(word);
  }
  return cells;
}

/** From the left; none for what is no table. Narrow cells show them best. */
function findColumns(rows) {
  const cells = rows.flatMap((row) => row.map((cell) => ({ ...cell, row })));
  const inRows = cells.filter(({ row }) => row.length > 1);
  const values = inRows.filter(({ length }) => length <= LONGEST_VALUE);
  if (
    !rows.some(({ length }) => length >= FEWEST_COLUMNS) ||
    new Set(inRows.map(({ row }) => row)).size < 2 ||
    values.length < inRows.length / 2
  )
    return [];
  const columns = [];
  for (const cell of cells.sort((a, b) => a.right - a.left - (b.right - b.left))) {
    const { left, right, row } = cell;
    const [column, ...others] = columns.filter((each) => isBelow(each, cell));
    if (!column) {
      if (row.length > 1) columns.push({ left, right, rows: new Set([row]) });
      columns.sort((a, b) => a.left - b.left);
      continue;
    }
    const titles = others.length > 0 ? partTitles(cell, columns) : [];
    if (titles.length > 1) {
      for (const { places } of titles) columns[places[0]].rows.add(row);
      continue;
    }
    // Two cells of one row are in two columns, so that this one is a title of both.
    const parts = [{ rows: new Set([row]) }, column, ...others];
    if (parts.some((part, place) => parts.slice(place + 1).some((other) => sharesRow(part, other)))) continue;
    for (const other of others) {
      joinColumns(column, other);
      columns.splice(columns.indexOf(other), 1);
    }
    joinColumns(column, { left, right, rows: [row] });
  }
  return joinTitles(columns);
}

/** A title may stand in the middle of its column, and the values at its edge. Those of other columns are further away. */
function joinTitles(columns) {
  for (;;) {
    let nearest = 0;
    let least = Number.POSITIVE_INFINITY;
    for (let place = 1; place < columns.length; place++) {
      const distance = columns[place].left - columns[place - 1].right;
      if (distance < least && !sharesRow(columns[place - 1], columns[place]))
        [nearest, least] = [place, distance];
    }
    if (nearest === 0) return columns;
    joinColumns(columns[nearest - 1], columns[nearest]);
    columns.splice(nearest, 1);
  }
}

function joinColumns(column, { left, right, rows }) {
  column.left = Math.min(column.left, left);
  column.right = Math.max(column.right, right);
  for (const row of rows) column.rows.add(row);
}

function sharesRow({ rows }, other) {
  for (const row of rows) if (other.rows.has(row)) return true;
  return false;
}

/** The cell with its columns. Close titles look like one cell, but each of their words stands above a column of its own. */
function partTitles(cell, columns) {
  const [whole, ...words] = [cell, ...cell.words].map((part) => ({
    ...part,
    places: columns.flatMap((column, place) => (isBelow(column, part) ? [place] : [])),
  }));
  const isTitles = words.every(
    ({ places }, index) => places.length === 1 && (index === 0 || places[0] > words[index - 1].places[0]),
  );
  return isTitles ? words : [whole];
}

function isBelow(column, { left, right }) {
  return column.left < right && column.right > left;
}
