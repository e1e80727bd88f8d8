/**
 * The JSON value in a model's answer, which may stand in a code fence or between sentences. Undefined when there is
 * none; the caller checks its shape.
 */
export function parseModelJson(text: string): unknown {
  const fenced = /```(?:json)?([\s\S]*?)```/i.exec(text)?.[1] ?? '';
  // The longer one first: it may be a list around a single object, or an object with a list inside.
  const unfenced = [outermost(text, '{', '}'), outermost(text, '[', ']')].sort((a, b) => b.length - a.length);
  for (const candidate of [text, fenced, ...unfenced]) {
    try {
      return JSON.parse(candidate);
    } catch {
      // The next candidate may parse.
    }
  }
  return undefined;
}

function outermost(text: string, open: string, close: string): string {
  const start = text.indexOf(open);
  return start < 0 ? '' : text.slice(start, text.lastIndexOf(close) + 1);
}
