// A line for each thing, since every word costs an assistant part of its memory.

export function listLines(lines, empty) {
  return lines.length > 0 ? lines.join('\n') : empty;
}

/** As the user calls it: in Greenwich, where times are noted, it may be another. A day without a time stays the same. */
export function dayOf(time) {
  const text = String(time ?? '');
  const date = new Date(text);
  if (!text.includes('T') || Number.isNaN(date.getTime())) return text;
  const parts = [date.getFullYear(), date.getMonth() + 1, date.getDate()];
  return parts.map((part) => String(part).padStart(2, '0')).join('-');
}

export function toLine(text) {
  return String(text ?? '')
    .replace(/\s+/g, ' ')
    .trim();
}

/** Ids, paths and counts stand before what a session with a coding assistant was about. */
export function withoutSessionFacts(text) {
  return text.replace(/^Session: \S+\s+(?:Project|Duration|Messages): .*?\sOpening: /s, '');
}

export function describeKeystone({ category, content }) {
  return `- [${category ?? 'keystone'}] ${toLine(content)}`;
}
