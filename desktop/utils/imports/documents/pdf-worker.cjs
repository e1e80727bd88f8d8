// Runs as text in a thread of its own: long documents take seconds, and a damaged one may never end.
const { readFileSync } = require('node:fs');
const { dirname, join } = require('node:path');
const { parentPort, workerData } = require('node:worker_threads');

const FAILURES = {
  3: 'This is not a PDF file, or it is damaged',
  4: 'The PDF is protected by a password',
  5: 'The PDF is protected in a way that keeps it from being read',
};

async function readPages({ readerPath, bytes }) {
  const { init } = require(readerPath);
  const wasmBinary = readFileSync(join(dirname(readerPath), 'pdfium.wasm'));
  const reader = await init({ wasmBinary });
  reader.PDFiumExt_Init();
  const { malloc, free } = reader.pdfium.wasmExports;
  const file = malloc(bytes.length);
  if (!file) throw new Error('The PDF is too large to read');
  reader.pdfium.HEAPU8.set(bytes, file);
  const document = reader.FPDF_LoadMemDocument(file, bytes.length, '');
  if (!document) throw new Error(FAILURES[reader.FPDF_GetLastError()] ?? 'The PDF cannot be read');
  return Array.from({ length: reader.FPDF_GetPageCount(document) }, (_, index) => readPage(index));

  function readPage(index) {
    const page = reader.FPDF_LoadPage(document, index);
    // A damaged page must not hide the others.
    if (!page) return '';
    const text = reader.FPDFText_LoadPage(page);
    const length = Math.max(0, reader.FPDFText_CountChars(text));
    const letters = malloc(2 * (length + 1));
    const written = reader.FPDFText_GetText(text, 0, length, letters);
    const end = letters + 2 * Math.max(0, written - 1);
    // Read anew each time: the memory moves when it grows.
    const content = new TextDecoder('utf-16le').decode(reader.pdfium.HEAPU8.subarray(letters, end));
    free(letters);
    reader.FPDFText_ClosePage(text);
    reader.FPDF_ClosePage(page);
    return content;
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
  const text = pages
    .join('\n\n')
    .replaceAll('\r\n', '\n')
    // Also the soft hyphen, which shows nothing within a line.
    .replace(/[\0-\x08\x0B-\x1F\x7F\xAD]/g, '');
  parentPort.postMessage(joinHyphenated(text));
});
