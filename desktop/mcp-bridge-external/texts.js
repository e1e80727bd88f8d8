/** Clients refuse answers of more than 25,000 tokens. */
const PART_LENGTH = 20_000;

/** One part of a long text, with a line that tells how to go on. */
export function takePart(text, part) {
  const count = Math.max(1, Math.ceil(text.length / PART_LENGTH));
  const taken = text.slice((part - 1) * PART_LENGTH, part * PART_LENGTH);
  if (count === 1) return taken;
  return `[Part ${part} of ${count}]\n\n${taken}`;
}

export function listLines(lines, empty) {
  return lines.length > 0 ? lines.join('\n') : empty;
}

export function dayOf(time) {
  return String(time ?? '').slice(0, 'YYYY-MM-DD'.length);
}
