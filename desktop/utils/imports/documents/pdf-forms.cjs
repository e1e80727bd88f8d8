// Stands in front of `pdf-worker.cjs`, in the same thread.

const FIELD = 20;
const [CHECK_BOX, RADIO_BUTTON, COMBO_BOX, LIST_BOX, SIGNATURE] = [2, 3, 4, 5, 7];
/** A field shows stars for what is typed there. */
const PASSWORD = 2 ** 13;

/** So far apart are the edges of what stands in one column, in points. */
const SAME_COLUMN = 4;
/** How far behind a field its label or unit begins at most, as a part of the height of a letter. */
const FARTHEST_BEHIND = 2;
/** Lines are closer to each other than what belongs together within one. */
const LINE_DISTANCE = 3;
/** The dots before an amount are no label. */
const LABEL_BEGINNING = /[\p{L}\p{N}(]/u;

/** The fields of a page, each with its place and what is filled in there. */
// biome-ignore lint/correctness/noUnusedVariables: the worker calls it
function createFieldReader(reader, document, { readString, readRect, readPageText }) {
  if (reader.FPDF_GetFormType(document) === 0) return () => [];
  const form = reader.PDFiumExt_InitFormFillEnvironment(document, reader.PDFiumExt_OpenFormFillInfo());

  return (page) => {
    const fields = [];
    for (let index = 0; index < reader.FPDFPage_GetAnnotCount(page); index++) {
      const field = reader.FPDFPage_GetAnnot(page, index);
      if (reader.FPDFAnnot_GetSubtype(field) === FIELD && !(reader.FPDFAnnot_GetFlags(field) & HIDDEN)) {
        const kind = reader.FPDFAnnot_GetFormFieldType(form, field);
        const place = readRect(field);
        const isMark = kind === CHECK_BOX || kind === RADIO_BUTTON;
        if (place.right > place.left) fields.push({ ...place, words: readWords(field, kind), isMark });
      }
      reader.FPDFPage_CloseAnnot(field);
    }
    return fields;
  };

  function readWords(field, kind) {
    if (kind === CHECK_BOX || kind === RADIO_BUTTON) {
      const state = readString((...place) => reader.FPDFAnnot_GetStringValue(field, 'AS', ...place));
      return state && state !== 'Off' ? '[x]' : '[ ]';
    }
    if (kind === SIGNATURE) {
      const words = readAppearance(field).replace(/\s+/g, ' ');
      return reader.FPDFAnnot_HasKey(field, 'V') ? `[Signature${words && `: ${words}`}]` : words;
    }
    const isSecret = reader.FPDFAnnot_GetFormFieldFlags(form, field) & PASSWORD;
    const value = isSecret
      ? ''
      : readString((...place) => reader.FPDFAnnot_GetFormFieldValue(form, field, ...place));
    if (kind === COMBO_BOX || kind === LIST_BOX) return readChoice(field) || value;
    // Buttons have no value, and some fields show a zero for none.
    return value || readAppearance(field);
  }

  /** The value itself may be a number or a code. */
  function readChoice(field) {
    const options = Array.from(
      { length: reader.FPDFAnnot_GetOptionCount(form, field) },
      (_, option) => option,
    );
    return options
      .filter((option) => reader.FPDFAnnot_IsOptionSelected(form, field, option))
      .map((option) =>
        readString((...place) => reader.FPDFAnnot_GetOptionLabel(form, field, option, ...place)),
      )
      .join(', ');
  }

  function readAppearance(field) {
    const drawn = reader.EPDFAnnot_ExportAppearanceAsDocument(field);
    if (!drawn) return '';
    const page = reader.FPDF_LoadPage(drawn, 0);
    const words = readPageText(page);
    reader.FPDF_ClosePage(page);
    reader.FPDF_CloseDocument(drawn);
    return words;
  }
}

/**
 * Puts each field's words where they are read: beside their label, or in a line of their own. `signs` have their places, and
 * so have those that come along.
 */
// biome-ignore lint/correctness/noUnusedVariables: the worker calls it
function addFields(signs, fields) {
  noteBeginnings(signs);
  for (const field of fields.filter(({ words }) => words)) {
    const { index, isBefore, isApart } = findPlace(signs, field, fields);
    const blank = { sign: isApart ? '\n' : ' ' };
    const value = {
      ...field,
      height: field.top - field.bottom,
      sign: field.words,
      isField: true,
      isSeen: true,
    };
    if (isBefore) signs.splice(index, 0, value, blank);
    else signs.splice(index + 1, 0, blank, value);
  }
}

/** Where a label can begin: at the start of a line, or behind a gap. */
function noteBeginnings(signs) {
  let before;
  for (const sign of signs) {
    if (/[\r\n]/.test(sign.sign)) before = undefined;
    sign.isSeen = sign.sign.trim() !== '';
    if (!sign.isSeen) continue;
    sign.isBeginning = LABEL_BEGINNING.test(sign.sign) && !(before?.right > sign.left - sign.height);
    before = sign;
  }
}

function findPlace(signs, field, fields) {
  const { left, right, above, lineAbove } = findNeighbours(signs, field, fields);
  const isLabelAbove = above && !field.isMark && !fields.some((other) => isNextRow(other, field));
  const isLabelBefore = left && !left.isField && left.distance < LINE_DISTANCE * above?.distance;
  if (isLabelAbove && !isLabelBefore) return { index: findEnd(signs, above.index, false) };
  const isLabelBehind = field.isMark && right && !right.isField && !(left?.distance < right.distance);
  if (right && (isLabelBehind || !left)) return { index: right.index, isBefore: true };
  return left ?? { index: findEnd(signs, lineAbove?.index ?? -1, true), isApart: true };
}

/** The nearest signs on each side of a field, the beginning of a label that stands on it, and any sign that is further up. */
function findNeighbours(signs, field, fields) {
  const found = {};
  for (const [index, sign] of signs.entries()) {
    if (!sign.isSeen) continue;
    const { isField, height } = sign;
    if (isBeside(sign, field)) {
      const distance = sign.left - field.right;
      if (sign.right <= field.left + SAME_COLUMN)
        noteNearest(found, 'left', { distance: field.left - sign.right, index, isField });
      // What is further off belongs to another column.
      else if (distance > -SAME_COLUMN && (isField || distance < FARTHEST_BEHIND * height))
        noteNearest(found, 'right', { distance, index, isField });
    } else if (sign.top > field.top) {
      const distance = sign.bottom - field.top;
      const isLabel = sign.isBeginning && distance < height && beginsWith(sign, field);
      // Some forms have their labels below.
      const isOfOther = () =>
        fields.some((other) => beginsWith(sign, other) && isOnTop(other, sign, distance));
      if (isLabel && !isOfOther()) noteNearest(found, 'above', { distance, index });
      noteNearest(found, 'lineAbove', { distance, index });
    }
  }
  return found;
}

const beginsWith = (sign, field) => Math.abs(sign.left - field.left) < sign.height;

function isOnTop(field, sign, distance) {
  return field.top > sign.top && field.bottom - sign.top < distance;
}

function noteNearest(found, side, sign) {
  if (!(found[side]?.distance <= sign.distance)) found[side] = sign;
}

const isBeside = (one, other) => isInMiddle(one, other) || isInMiddle(other, one);

function isInMiddle({ top, bottom }, other) {
  const middle = (top + bottom) / 2;
  return middle > other.bottom && middle < other.top;
}

/** Of the line, or of the label that is a part of it. */
function findEnd(signs, start, isWholeLine) {
  let end = start;
  for (let next = start + 1; next < signs.length && !/[\r\n]/.test(signs[next].sign); next++) {
    const { isSeen, left, height } = signs[next];
    if (!isSeen) continue;
    if (!isWholeLine && left - signs[end].right > height) break;
    end = next;
  }
  return end;
}

/** The rows of a table have one title, which stands above the first. */
function isNextRow(other, field) {
  return (
    Math.abs(other.left - field.left) < SAME_COLUMN &&
    Math.abs(other.right - field.right) < SAME_COLUMN &&
    Math.abs(Math.max(other.bottom - field.top, field.bottom - other.top)) < (field.top - field.bottom) / 2
  );
}
