/** The list that fills a model's answer but for the words around it; null when there is none. */
export function readOnlyList(answer: string): unknown[] | null {
  return parseList(answer.slice(answer.indexOf('['), answer.lastIndexOf(']') + 1));
}

/** The first list of a model's answer, which may go on with remarks and other brackets. Empty when there is none. */
export function readFirstList(answer: string): unknown[] {
  const start = answer.indexOf('[');
  let depth = 0;
  for (let end = start; end >= 0 && end < answer.length; end++) {
    if (answer[end] === '[') depth++;
    if (answer[end] === ']' && --depth === 0) return parseList(answer.slice(start, end + 1)) ?? [];
  }
  return [];
}

function parseList(text: string): unknown[] | null {
  try {
    const list: unknown = JSON.parse(text);
    return Array.isArray(list) ? list : null;
  } catch {
    return null;
  }
}
