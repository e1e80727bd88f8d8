/** Fences that stand alone on their lines. Those within a JSON text never do, as its line breaks are escaped. */
const FENCED_BLOCK = /^[ \t]*```[\w-]*[ \t]*\r?\n([\s\S]*?)^[ \t]*```[ \t]*$/gm;
/** Where JSON may begin between sentences. "[1]", "[sic]", "{name}" and the box of a to-do are none. */
const JSON_START = /\{\s*["}]|\[(?:\]|\s*["{[])/g;
/** Texts are taken whole, since brackets within them don't count; one that breaks off reaches to the end. */
const TEXT_OR_BRACKET = /"[^"\\]*(?:\\[\s\S]?[^"\\]*)*"?|[[\]{}]/g;

/**
 * The JSON value in a model's answer, which may stand in a code fence or between sentences, and hold fenced code
 * itself. Undefined when there is none; the caller checks its shape.
 */
export function parseModelJson(text: string): unknown {
  return findJsonValues(text).next().value;
}

/** Undefined unless the answer is JSON as a whole, but for a code fence around it. */
export function parseWholeJson(text: string): unknown {
  // Some models forget to close the fence.
  const [, wrapped] = /^```[\w-]*\s*([\s\S]*?)(?:```)?$/.exec(text.trim()) ?? [];
  return tryParse(wrapped ?? text);
}

/** All JSON values in a model's answer, the likeliest first. */
export function* findJsonValues(text: string): Generator<unknown, undefined> {
  const whole = parseWholeJson(text);
  if (whole !== undefined) {
    yield whole;
    return;
  }
  const blocks = Array.from(text.matchAll(FENCED_BLOCK), ([, block]) => block!);
  // Between sentences, the short ones are examples and references.
  const stretches = [...findStretches(text)].sort((a, b) => b.length - a.length);
  for (const candidate of [...blocks, ...stretches]) {
    const value = tryParse(candidate);
    if (value !== undefined) yield value;
  }
}

function* findStretches(text: string): Generator<string> {
  let end = 0;
  for (const { index: start } of text.matchAll(JSON_START)) {
    if (start < end) continue;
    end = findEnd(text, start);
    // It breaks off, and a list or object within it must not pass for the whole.
    if (end < 0) return;
    yield text.slice(start, end);
  }
}

/** Behind the bracket that closes the one at `start`; -1 when there is none. */
function findEnd(text: string, start: number): number {
  let depth = 0;
  for (const { 0: mark, index } of text.slice(start).matchAll(TEXT_OR_BRACKET)) {
    if (mark === '[' || mark === '{') depth += 1;
    if (mark === ']' || mark === '}') depth -= 1;
    if (depth === 0) return start + index + 1;
  }
  return -1;
}

function tryParse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
