import { runStoreJob } from '#store/workers/store-workers.js';

/**
 * Keeps what was read from files, and reads again only those that have changed since: lists of them are asked for again and
 * again, and ten years leave thousands.
 */
export function createKnownFiles<Content>(
  readFiles: (paths: readonly string[]) => Promise<readonly Content[]>,
) {
  const known = new Map<string, { state: string; content: Content }>();

  return async function readKnown(paths: readonly string[]): Promise<Content[]> {
    if (paths.length === 0) return [];
    const { sizes, modifiedMs, inodes } = await runStoreJob('lookAtFiles', paths);
    const states = new Map(
      paths.map((path, number) => [path, `${sizes[number]} ${modifiedMs[number]} ${inodes[number]}`]),
    );
    const changed = [...states].filter(([path, state]) => known.get(path)?.state !== state);
    const contents = changed.length > 0 ? await readFiles(changed.map(([path]) => path)) : [];
    for (const [number, [path, state]] of changed.entries()) {
      known.set(path, { state, content: contents[number]! });
    }
    return paths.map((path) => known.get(path)!.content);
  };
}
