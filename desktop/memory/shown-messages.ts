import { textOf } from '#shared/values/unknown-values.js';
import { readWantedNodes } from '#store/graphs/graph-search.js';

/** Which of these messages stand on each of the canvases. On them, an imported message is called like its memory. */
export function readShownMessages(paths: readonly string[], ids: readonly string[]): string[][] {
  const wanted = new Set(ids);
  const mayHold = (json: string) => ids.some((id) => json.includes(id));
  return paths.map((path) =>
    (readWantedNodes(path, mayHold) ?? []).map(({ id }) => textOf(id)).filter((id) => wanted.has(id)),
  );
}
