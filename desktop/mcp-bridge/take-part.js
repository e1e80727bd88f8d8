/** Clients refuse answers of more than 25,000 tokens. Counted in whole characters, so that none is torn apart. */
const PARTS = /.{1,20000}/gsu;

/** One part of a long text, with a line that tells how to go on. */
export function takePart(text, part) {
  const parts = text.match(PARTS) ?? [''];
  const taken = parts[part - 1] ?? '';
  if (parts.length === 1) return taken;
  return `[Part ${part} of ${parts.length}]\n\n${taken}`;
}
