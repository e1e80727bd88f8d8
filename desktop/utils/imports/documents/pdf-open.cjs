// Stands in front of the scripts that read a PDF, in the same thread.
const { readFileSync } = require('node:fs');
const { dirname, join } = require('node:path');

const FAILURES = {
  3: 'This is not a PDF file, or it is damaged',
  4: 'The PDF is protected by a password',
  5: 'The PDF is protected in a way that keeps it from being read',
};

// biome-ignore lint/correctness/noUnusedVariables: the scripts call it
async function openPdf({ readerPath, bytes }) {
  const { init } = require(readerPath);
  const wasmBinary = readFileSync(join(dirname(readerPath), 'pdfium.wasm'));
  const reader = await init({ wasmBinary });
  reader.PDFiumExt_Init();
  const file = reader.pdfium.wasmExports.malloc(bytes.length);
  if (!file) throw new Error('The PDF is too large to read');
  reader.pdfium.HEAPU8.set(bytes, file);
  const document = reader.FPDF_LoadMemDocument(file, bytes.length, '');
  if (!document) throw new Error(FAILURES[reader.FPDF_GetLastError()] ?? 'The PDF cannot be read');
  return { reader, document };
}
