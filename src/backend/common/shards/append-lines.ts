import { appendJsonLines } from '#base/files/json-lines.js';

/** The file itself is the trouble, not the disk or its folder. */
const REFUSALS = new Set(['EACCES', 'EPERM', 'ELOOP', 'EIO']);

/**
 * Appends records to a shard and answers where they are: when nobody may write to it any more, a new one beside it takes
 * them, so that nothing that was said is lost.
 */
export async function appendShardLines(
  path: string,
  records: readonly unknown[],
  { isFlushed = true } = {},
): Promise<string> {
  try {
    await appendJsonLines(path, [...records], { isFlushed });
    return path;
  } catch (error) {
    if (!REFUSALS.has((error as NodeJS.ErrnoException).code ?? '')) throw error;
    const pathBeside = path.replace(/(\.jsonl)?$/, '-2.jsonl');
    await appendJsonLines(pathBeside, [...records], { isFlushed });
    return pathBeside;
  }
}
