/**
 * A PDF with one line of text on each page; an empty one gives a page like that of a scan. "10^-2" raises the number, and
 * "@50,80 " goes to that place. On each page lie the notes, and the fields of a form, written as in the file.
 */
export function buildTestPdf(pages: string[], notes = '', fields: string[] = []): Buffer {
  const ownFields = fields.map((_, index) => `${4 + 2 * pages.length + index} 0 R`).join(' ');
  const objects = [
    `<< /Type /Catalog /Pages 2 0 R /AcroForm << /Fields [${ownFields}] >> >>`,
    `<< /Type /Pages /Count ${pages.length} /Kids [${pages.map((_, index) => `${4 + 2 * index} 0 R`).join(' ')}] >>`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding /WinAnsiEncoding >>',
    ...pages.flatMap((text, index) => {
      const letters = text
        .replace(/[()\\]/g, '\\$&')
        .replace(/@(\d+),(\d+) /g, ') Tj 1 0 0 1 $1 $2 Tm (')
        .replace(/\^([+-]?\d+(?:,\d+)*)/g, ') Tj /F1 7 Tf 4 Ts ($1) Tj /F1 12 Tf 0 Ts (');
      const drawing = text && `BT /F1 12 Tf 20 100 Td (${letters}) Tj ET`;
      return [
        `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 600 200] /Contents ${5 + 2 * index} 0 R /Annots [${notes}${ownFields}] /Resources << /Font << /F1 3 0 R >> >> >>`,
        `<< /Length ${drawing.length} >>\nstream\n${drawing}\nendstream`,
      ];
    }),
    ...fields,
  ];
  // Readers find the objects also without the list of their places.
  const body = objects.map((object, index) => `${index + 1} 0 obj\n${object}\nendobj\n`).join('');
  return Buffer.from(`%PDF-1.4\n${body}trailer\n<< /Root 1 0 R >>\n%%EOF\n`, 'latin1');
}
