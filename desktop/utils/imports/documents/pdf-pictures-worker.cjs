// Runs as text in a thread of its own: some pages take seconds to draw.
const { parentPort, workerData } = require('node:worker_threads');
const sharp = require(workerData.encoderPath);

const FLAT_AS_SHOWN = 0;
const REVERSE_BYTE_ORDER = 0x10;
const WHITE = 0xffffffff;

async function drawPages({ mostPages, longestSide }) {
  const { reader, document } = await openPdf(workerData);
  const pageCount = reader.FPDF_GetPageCount(document);
  const pictures = [];
  for (let index = 0; index < Math.min(pageCount, mostPages); index++) {
    const picture = drawPage(reader, document, index, longestSide);
    if (picture) pictures.push(await picture);
  }
  return { pageCount, pictures };
}

function drawPage(reader, document, index, longestSide) {
  // With what is filled in and noted, which otherwise stands apart from the page.
  const filled = reader.FPDF_LoadPage(document, index);
  if (!filled) return null;
  reader.FPDFPage_Flatten(filled, FLAT_AS_SHOWN);
  reader.FPDF_ClosePage(filled);
  const page = reader.FPDF_LoadPage(document, index);
  const sides = [reader.FPDF_GetPageWidthF(page), reader.FPDF_GetPageHeightF(page)];
  const [width, height] = sides.map((side) =>
    Math.max(1, Math.round((side * longestSide) / Math.max(...sides))),
  );
  const bitmap = reader.FPDFBitmap_Create(width, height, 0);
  reader.FPDFBitmap_FillRect(bitmap, 0, 0, width, height, WHITE);
  reader.FPDF_RenderPageBitmap(bitmap, page, 0, 0, width, height, 0, REVERSE_BYTE_ORDER);
  const start = reader.FPDFBitmap_GetBuffer(bitmap);
  // A copy: the memory is used again for the next page.
  const dots = Buffer.from(reader.pdfium.HEAPU8.subarray(start, start + width * height * 4));
  reader.FPDFBitmap_Destroy(bitmap);
  reader.FPDF_ClosePage(page);
  return sharp(dots, { raw: { width, height, channels: 4 } })
    .removeAlpha()
    .jpeg()
    .toBuffer();
}

drawPages(workerData).then((drawn) => parentPort.postMessage(drawn));
