// Runs as text in a thread of its own: long documents take seconds, and a damaged one may never end.
const { parentPort, workerData } = require('node:worker_threads');

const RIGHT_TO_LEFT = /[\u0590-\u08FF\uFB1D-\uFDFF\uFE70-\uFEFC]/;
const LETTER = /[\p{L}\s]/u;
/** Their halves have changed places, too. */
const TURNED_EMOJI = /(?<![\uD800-\uDBFF])(?:[\uDC00-\uDFFF][\uD800-\uDBFF])+/g;
const RAISED = new Map(Array.from('0123456789+-−–', (sign, place) => [sign, '⁰¹²³⁴⁵⁶⁷⁸⁹⁺⁻⁻⁻'[place]]));
/** Digits, the signs of powers and ions, and what stands between the marks of several notes. */
const RAISABLE = /\d|[,+−–-](?=\d)|(?<=\d)[+−–-]/g;
/** How large a mark or a power is, and how much higher it stands than the letter before it, as parts of that one's height. */
const LARGEST_MARK = 0.85;
const LEAST_RISE = 0.15;
const HIGHEST_RISE = 0.6;
/** The width of a narrow blank. */
const LEAST_GAP = 0.12;
/** Links, the windows of other notes, and fields of forms: all else is what readers have noted. */
const NO_NOTES = new Set([2, 16, 20]);
const STRUCK_OUT = 12;
/** Programs keep there who has seen a note, and what has become of it. */
const HIDDEN = 2 + 32;
/** So far beside a text may a note lie that is about it, in points. */
const NOTE_DISTANCE = 12;
/** Enough for what a few signs stand for. */
const BUFFER_BYTES = 1024;

async function readPages(file) {
  const { reader, document } = await openPdf(file);
  // What is asked for each letter of a book is called without detours, which take ten times as long.
  const { malloc, free, ...direct } = reader.pdfium.wasmExports;
  const buffer = malloc(BUFFER_BYTES + 8);
  let view;
  const readFields = createFieldReader(reader, document, { readString, readRect, readPageText });
  return Array.from({ length: reader.FPDF_GetPageCount(document) }, (_, index) => readPage(index));

  function readPage(index) {
    const page = reader.FPDF_LoadPage(document, index);
    // A damaged page must not hide the others.
    if (!page) return '';
    const text = reader.FPDFText_LoadPage(page);
    const { content, length } = readLetters(text);
    const written = RIGHT_TO_LEFT.test(content) ? orderLetters(content, text, length) : content;
    let signs = isUnreadable(reader, text, content) ? hideLetters(content) : raiseDigits(written, text);
    const fields = readFields(page);
    if (fields.length === 0) {
      partCells(signs, (sign) => readBox(text, sign));
      addNotes(signs, page, (...place) => findLetter(text, ...place));
    } else {
      const placed = signs.map((sign, letter) => ({ sign, letter, ...readBox(text, letter) }));
      addFields(placed, fields);
      signs = placed.map(({ sign }) => sign);
      partCells(signs, (index) => placed[index]);
      addNotes(signs, page, (...place) => {
        const found = findLetter(text, ...place);
        return placed.findIndex(({ letter }) => letter === found);
      });
    }
    reader.FPDFText_ClosePage(text);
    reader.FPDF_ClosePage(page);
    return signs.join('');
  }

  function readLetters(text) {
    const length = Math.max(0, reader.FPDFText_CountChars(text));
    const letters = malloc(2 * (length + 1));
    const written = reader.FPDFText_GetText(text, 0, length, letters);
    const end = letters + 2 * Math.max(0, written - 1);
    // Read anew each time: the memory moves when it grows.
    const content = Buffer.from(reader.pdfium.HEAPU8.subarray(letters, end)).toString('utf16le');
    free(letters);
    return { content, length };
  }

  function readPageText(page) {
    const text = reader.FPDFText_LoadPage(page);
    const { content } = readLetters(text);
    reader.FPDFText_ClosePage(text);
    return content.trim();
  }

  /**
   * From right to left, signs come in the order in which they are drawn, so that one which stands for several letters
   * would turn them around, and brackets would open what they close.
   */
  function orderLetters(content, text, length) {
    const letters = content.split('');
    for (let start = 0, end; start < length; start = end) {
      const object = reader.FPDFText_GetTextObject(text, start);
      for (end = start + 1; end < length && reader.FPDFText_GetTextObject(text, end) === object; ) end++;
      const first = reader.FPDFText_GetTextIndexFromCharIndex(text, start);
      // Most are letters by themselves, and in a long book each question counts.
      if (!object || first < 0 || (end - start === 1 && LETTER.test(letters[first]))) continue;
      const meant = readMeantText(object);
      if (meant?.length === end - start) letters.splice(first, meant.length, ...meant.split(''));
      else if (meant === null) turnSharedSigns(letters.slice(first, first + end - start), first, start);
    }
    return letters.join('').replace(TURNED_EMOJI, (halves) => halves.replace(/(.)(.)/gs, '$2$1'));

    function turnSharedSigns(run, first, start) {
      const places = run.map((_, index) => readPlace(text, start + index));
      for (let from = 0, to; from < run.length; from = to) {
        for (to = from + 1; to < run.length && places[to] === places[from]; ) to++;
        const shared = run.slice(from, to);
        if (to - from > 1 && RIGHT_TO_LEFT.test(shared.join('')))
          letters.splice(first + from, to - from, ...shared.reverse());
      }
    }
  }

  /** Otherwise the mark of a footnote would become a part of the year before it. */
  function raiseDigits(content, text) {
    const letters = content.split('');
    const isBreak = (index) => content[index] === '\r' || content[index] === '\n';
    let base = { index: -1 };
    let lastRaised = -1;
    for (const { 0: sign, index } of content.matchAll(RAISABLE)) {
      let before = index - 1;
      while (isBreak(before)) before--;
      if (before < 0 || content[before] === ' ') continue;
      if (before !== lastRaised && before !== base.index) base = measure(text, before);
      const mark = measure(text, index);
      const rise = (mark.y - base.y) / base.height;
      if (mark.height > LARGEST_MARK * base.height || rise < LEAST_RISE || rise > HIGHEST_RISE) {
        // The lower half of a fraction. Upright text in a page that lies on its side goes down as well, but is wider than high.
        const isBelow = mark.left < base.right - mark.height / 4 && rise < -HIGHEST_RISE;
        if (isBelow && before === index - 1 && mark.right - mark.left < mark.height)
          letters[index] = `\n${sign}`;
        base = mark;
        continue;
      }
      const isBetween = before === lastRaised && /\D\d/.test(content.slice(index, index + 2));
      if (!isBetween) letters[index] = RAISED.get(sign) ?? sign;
      lastRaised = index;
      // For the reader of the file, such a mark stands on a line of its own.
      const isApart = mark.left - base.right > LEAST_GAP * base.height;
      if (before < index - 1) letters.fill('', before + 1, index).fill(isApart ? ' ' : '', index - 1, index);
      let next = index + 1;
      while (isBreak(next)) next++;
      if (next > index + 1 && next < content.length && isOnLine(measure(text, next), base))
        letters.fill('', index + 1, next);
    }
    return letters;
  }

  /** Each note stands behind the word where it lies, or else at the end of the page. */
  function addNotes(signs, page, findSign) {
    const written = [...signs];
    for (let index = 0; index < reader.FPDFPage_GetAnnotCount(page); index++) {
      const note = reader.FPDFPage_GetAnnot(page, index);
      const kind = reader.FPDFAnnot_GetSubtype(note);
      if (!NO_NOTES.has(kind) && !(reader.FPDFAnnot_GetFlags(note) & HIDDEN)) {
        if (kind === STRUCK_OUT) strikeOut(signs, note, findSign);
        const words = readNote(note, 'Contents');
        const author = readNote(note, 'T');
        let place = words ? findNoted(note, findSign) : -1;
        while (place >= 0 && place < written.length - 1 && /\S/.test(written[place + 1])) place++;
        if (words && place < 0) place = signs.push('') - 1;
        if (words) signs[place] += ` [Comment${author && ` by ${author}`}: ${words}]`;
      }
      reader.FPDFPage_CloseAnnot(note);
    }
  }

  function findNoted(note, findSign) {
    const { left, top, right, bottom } = readRect(note);
    const height = (top + bottom) / 2;
    const end = findSign(right - 1, height);
    return end < 0 ? findSign(left, height) : end;
  }

  function readRect(note) {
    reader.FPDFAnnot_GetRect(note, buffer);
    const [left, top, right, bottom] = viewMemory().floats.subarray(buffer / 4, buffer / 4 + 4);
    return { left, top, right, bottom };
  }

  /** What a reader has crossed out no longer holds. Each of its lines has four corners. */
  function strikeOut(signs, note, findSign) {
    for (let line = 0; line < reader.FPDFAnnot_CountAttachmentPoints(note); line++) {
      reader.FPDFAnnot_GetAttachmentPoints(note, line, buffer);
      const corners = [...viewMemory().floats.subarray(buffer / 4, buffer / 4 + 8)];
      const [xs, ys] = [0, 1].map((axis) => corners.filter((_, index) => index % 2 === axis));
      const height = (Math.min(...ys) + Math.max(...ys)) / 2;
      const ends = [Math.min(...xs) + 1, Math.max(...xs) - 1].map((x) => findSign(x, height));
      const [first, last] = [Math.min(...ends), Math.max(...ends)];
      if (first < 0) continue;
      signs[first] = `~~${signs[first]}`;
      signs[last] += '~~';
    }
  }

  function findLetter(text, x, y) {
    const found = reader.FPDFText_GetCharIndexAtPos(text, x, y, NOTE_DISTANCE, NOTE_DISTANCE);
    return found < 0 ? -1 : reader.FPDFText_GetTextIndexFromCharIndex(text, found);
  }

  function readNote(note, name) {
    const written = readString((...place) => reader.FPDFAnnot_GetStringValue(note, name, ...place));
    return written.replace(/\s+/g, ' ').trim();
  }

  /** `write` takes a place and its size, and answers how much it needs. */
  function readString(write) {
    const size = write(0, 0);
    const value = malloc(size);
    write(value, size);
    const written = Buffer.from(reader.pdfium.HEAPU8.subarray(value, value + Math.max(0, size - 2)));
    free(value);
    return written.toString('utf16le').replace(/\r\n?/g, '\n').trim();
  }

  function isOnLine({ y }, base) {
    return Math.abs(y - base.y) < LEAST_RISE * base.height;
  }

  /** How high a letter is, whatever letter it is, and where it stands. */
  function measure(text, index) {
    const { place, left, right, height } = readBox(text, index);
    direct.FPDFText_GetCharOrigin(text, place, buffer, buffer + 8);
    return { index, left, right, height, y: viewMemory().doubles[buffer / 8 + 1] };
  }

  function readBox(text, index) {
    const place = direct.FPDFText_GetCharIndexFromTextIndex(text, index);
    direct.FPDFText_GetLooseCharBox(text, place, buffer);
    const { floats } = viewMemory();
    const [left, top, right, bottom] = floats.subarray(buffer / 4, buffer / 4 + 4);
    return { place, left, right, top, bottom, height: top - bottom };
  }

  /** It moves when it grows. */
  function viewMemory() {
    const memory = reader.pdfium.HEAPU8.buffer;
    if (view?.memory !== memory)
      view = { memory, floats: new Float32Array(memory), doubles: new Float64Array(memory) };
    return view;
  }

  /** What the document itself says that a drawn text reads as. Null when it says nothing. */
  function readMeantText(object) {
    for (let index = reader.FPDFPageObj_CountMarks(object) - 1; index >= 0; index--) {
      const mark = reader.FPDFPageObj_GetMark(object, index);
      if (
        !reader.FPDFPageObjMark_GetParamBlobValue(
          mark,
          'ActualText',
          buffer,
          BUFFER_BYTES,
          buffer + BUFFER_BYTES,
        )
      )
        continue;
      const [size] = new Uint32Array(reader.pdfium.HEAPU8.buffer, buffer + BUFFER_BYTES, 1);
      const value = Buffer.from(reader.pdfium.HEAPU8.subarray(buffer, buffer + Math.min(size, BUFFER_BYTES)));
      const isWide = value[0] === 0xfe && value[1] === 0xff && value.length % 2 === 0;
      return isWide ? value.subarray(2).swap16().toString('utf16le') : value.toString('latin1');
    }
    return null;
  }

  function readPlace(text, index) {
    reader.FPDFText_GetCharBox(text, index, buffer, buffer + 8, buffer + 16, buffer + 24);
    return new Float64Array(reader.pdfium.HEAPU8.buffer, buffer, 2).join();
  }
}

/** Hyphens at the end of a line come as U+FFFE, and most of them are no part of the word. */
function joinHyphenated(text) {
  const words = new Set(text.match(/\p{L}+/gu));
  return text.replace(/(\p{L}*)\uFFFE(\p{L}*)/gu, (_, start, end) =>
    words.has(start + end) ? start + end : `${start}-${end}`,
  );
}

readPages(workerData).then((pages) => {
  // Nothing can be had of such a document, as of one that holds only pictures.
  if (!pages.some((page) => page.replace(UNREADABLE, '').trim())) {
    parentPort.postMessage(pages.map(() => ''));
    return;
  }
  const texts = pages.map((page) =>
    page
      .replaceAll('\r\n', '\n')
      // Also the soft hyphen, which shows nothing within a line.
      .replace(/[\0-\x08\x0B-\x1F\x7F\xAD]/g, ''),
  );
  // A word that one page divides may stand whole on another.
  parentPort.postMessage(joinHyphenated(texts.join('\f')).split('\f'));
});
