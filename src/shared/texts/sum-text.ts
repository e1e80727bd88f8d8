const LENGTH = 7;

/** A short mark of a text, by which it is known again. Whoever wants to can make another text of the same mark. */
export function sumText(text: string): string {
  let sum = 0x811c9dc5;
  for (const byte of new TextEncoder().encode(text)) sum = Math.imul(sum ^ byte, 0x01000193);
  return (sum >>> 0).toString(36).padStart(LENGTH, '0');
}
