import { isUtf8 } from 'node:buffer';
import { readFile, stat } from 'node:fs/promises';
import { resolve } from 'node:path';
import { isMissing } from '#base/files/json-file.js';
import { fileQueue } from '#base/files/work-queue.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';

const SENTINEL_START = '<!-- AUTO:start -->';
const SENTINEL_END = '<!-- AUTO:end -->';

/**
 * Puts a text between the two marks in a file, at its top the first time. Whatever else stands there is the user's. Answers
 * the whole new text, or null for a file that is no UTF-8 text, which stays as it is.
 */
export function writeBlock(path: string, text: string): Promise<string | null> {
  const block = `${SENTINEL_START}\n${withoutMarks(text)}\n${SENTINEL_END}`;
  return fileQueue.run(resolve(path), async () => {
    const old = await readOld(path);
    if (old && !isUtf8(old.bytes)) return null;
    const written = old ? replaceBlock(old.bytes.toString('utf8'), block) : block;
    await writeFileAtomic(path, written, { mode: old?.mode });
    return written;
  });
}

function replaceBlock(text: string, block: string): string {
  const start = text.indexOf(SENTINEL_START);
  const end = start < 0 ? -1 : text.indexOf(SENTINEL_END, start);
  if (end < 0) return `${block}\n\n${text}`;
  return text.slice(0, start) + block + text.slice(end + SENTINEL_END.length);
}

/** A mark within the text would end the block early, and each later write would leave its rest behind. */
function withoutMarks(text: string): string {
  return text.replaceAll('<!-- AUTO:', '&lt;!-- AUTO:');
}

/** Null when there is none. */
async function readOld(path: string): Promise<{ bytes: Buffer; mode: number } | null> {
  try {
    const { mode } = await stat(path);
    return { bytes: await readFile(path), mode: mode & 0o777 };
  } catch (error) {
    if (isMissing(error)) return null;
    throw error;
  }
}
