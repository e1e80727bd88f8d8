/*
 * Finds a file below a source's subfolder and prepares it for the browser. Endings in the table
 * are sent byte for byte under their own type; the rest becomes plain text, with deleted lines
 * taken out of .jsonl and .json indented. The headers keep scripts in shown pages from running.
 */
import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { extname } from 'node:path';
import { parseJson } from '#base/files/parse-json.js';
import { decodeText } from '#base/text/decode-text.js';
import { isBlank, readShownLines } from '#store/shards/deleted-lines.js';
import { WITHOUT_SCRIPTS } from '../../../utils/system/http/send-file.js';
import { findSourceFolder, findWithin } from './source-folder.js';

const SHOWN_AS_THEY_ARE: Record<string, string> = {
  '.pdf': 'application/pdf',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.gif': 'image/gif',
  '.webp': 'image/webp',
  '.svg': 'image/svg+xml',
  '.html': 'text/html; charset=utf-8',
  '.htm': 'text/html; charset=utf-8',
  '.mht': 'text/html; charset=utf-8',
};

type SourceContent = { headers: Record<string, string>; body: Buffer | string };

/** Null when there is no such file in the memory folder. */
export async function readSourceContent(options: {
  memoryPath: string;
  source: string;
  subfolder: string;
  /** Or a path below the subfolder. */
  filename: string;
}): Promise<SourceContent | null> {
  const { memoryPath, source, subfolder, filename } = options;
  const folder = await findSourceFolder(memoryPath, source, subfolder);
  // The name may hold steps upward, so the check is made on the joined path, not on the folder
  // alone.
  const path = findWithin(memoryPath, `${folder.path}/${filename}`);
  if (!path || !existsSync(path)) return null;

  const ending = extname(filename).toLowerCase();
  const type = SHOWN_AS_THEY_ARE[ending];
  if (type)
    return { headers: { ...headersFor(type), 'Cache-Control': 'no-cache' }, body: await readFile(path) };
  const stored = await readFile(path);
  const bytes = ending === '.jsonl' ? readShownLines(stored) : stored;
  // For other endings bytes is stored itself, so an empty text file is still shown; a .jsonl left
  // with nothing but blanks counts as missing.
  if (bytes !== stored && isBlank(bytes)) return null;
  const text = decodeText(bytes) ?? bytes.toString();
  return {
    headers: headersFor('text/plain; charset=utf-8'),
    body: ending === '.json' ? formatJson(text) : text,
  };
}

function headersFor(type: string): Record<string, string> {
  // Browsers refuse to show a PDF in a sandbox.
  const safety = type === 'application/pdf' ? { 'X-Content-Type-Options': 'nosniff' } : WITHOUT_SCRIPTS;
  return { 'Content-Type': type, ...safety };
}

function formatJson(text: string): string {
  try {
    // {"a":[1]} becomes five lines; text that cannot be parsed is shown as it is.
    return JSON.stringify(parseJson(text), null, 2);
  } catch {
    return text;
  }
}
