import { readFile, stat } from 'node:fs/promises';
import { splitAtBlock } from '#shared/texts/generated-block.js';

export type WrittenFile = { text: string; changedMs: number };

/** Null where there is none, or none that can be read. */
export async function readWrittenFile(path: string): Promise<WrittenFile | null> {
  try {
    const [text, { mtimeMs }] = await Promise.all([readFile(path, 'utf8'), stat(path)]);
    return { text: text.replaceAll('\r\n', '\n'), changedMs: mtimeMs };
  } catch {
    return null;
  }
}

/** The new text within what the user has written around the generated block, in the file that was changed last. */
export function keepSurroundings(text: string, files: readonly (WrittenFile | null)[]): string {
  const [newest] = files
    .flatMap((file) => {
      const parts = file && splitAtBlock(file.text);
      return parts ? { ...parts, changedMs: file.changedMs } : [];
    })
    .sort((one, other) => other.changedMs - one.changedMs);
  const block = splitAtBlock(text)?.block;
  return newest && block ? newest.before + block + newest.after : text;
}

/** Adds what the user has written into `file` and has not seen in the text: else it would be gone without their knowledge. */
export function addUnseenLines(text: string, since: string, file: WrittenFile | null): string {
  const parts = file && splitAtBlock(file.text);
  if (!parts) return text;
  const seen = new Set(`${since}\n${text}`.split(/\r?\n/));
  const unseen = `${parts.before}\n${parts.after}`
    .split('\n')
    .filter((line) => line.trim() && !seen.has(line));
  return unseen.length > 0 ? `${text.trimEnd()}\n\n${unseen.join('\n')}\n` : text;
}
