import { runStoreJob } from '#store/workers/store-workers.js';

/** No file is in this state. */
const NOT_READ = '';

/**
 * Keeps what was read from files, and reads again only those that have changed since: lists of them are asked for again and
 * again, and ten years leave thousands. Null stands for a file that cannot be read now: the next time, it may be without any
 * change.
 */
export function createKnownFiles<Content>(
  readFiles: (paths: readonly string[]) => Promise<readonly Content[]>,
) {
  const known = new Map<string, { state: string; content: Content }>();

  return async function readKnown(paths: readonly string[]): Promise<Content[]> {
    if (paths.length === 0) return [];
    const states = await readFileStates(paths);
    const changed = [...states].filter(([path, state]) => known.get(path)?.state !== state);
    const contents = changed.length > 0 ? await readFiles(changed.map(([path]) => path)) : [];
    for (const [number, content] of contents.entries()) {
      const [path, state] = changed[number]!;
      known.set(path, { state: content === null ? NOT_READ : state, content });
    }
    return paths.map((path) => known.get(path)!.content);
  };
}

/** Another text for each file after each change of it. */
export async function readFileStates(paths: readonly string[]): Promise<Map<string, string>> {
  const { sizes, modifiedMs, inodes } = await runStoreJob('lookAtFiles', paths);
  return new Map(
    paths.map((path, number) => [path, `${sizes[number]} ${modifiedMs[number]} ${inodes[number]}`]),
  );
}
