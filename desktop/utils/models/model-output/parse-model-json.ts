/** Fences that stand alone on their lines. Those within a JSON text never do, as its line breaks are escaped. */
const FENCED_BLOCK = /^[ \t]*```[\w-]*[ \t]*\r?\n([\s\S]*?)^[ \t]*```[ \t]*$/gm;

/**
 * The JSON value in a model's answer, which may stand in a code fence or between sentences, and hold fenced code
 * itself. Undefined when there is none; the caller checks its shape.
 */
export function parseModelJson(text: string): unknown {
  for (const candidate of findCandidates(text)) {
    try {
      return JSON.parse(candidate);
    } catch {
      // The next candidate may parse.
    }
  }
  return undefined;
}

function* findCandidates(text: string): Generator<string> {
  yield text;
  const [, wrapped] = /^```[\w-]*\s([\s\S]*)```$/.exec(text.trim()) ?? [];
  if (wrapped) yield wrapped;
  for (const [, block] of text.matchAll(FENCED_BLOCK)) yield block!;
  // The longer one first: it may be a list around a single object, or an object with a list inside.
  yield* [outermost(text, '{', '}'), outermost(text, '[', ']')].sort((a, b) => b.length - a.length);
}

function outermost(text: string, open: string, close: string): string {
  const start = text.indexOf(open);
  return start < 0 ? '' : text.slice(start, text.lastIndexOf(close) + 1);
}
