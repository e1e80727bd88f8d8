/** `**AB-01:** Text`, `## AB-02 — Text`, or a label alone on its line, which goes with the line. */
const LABEL =
  /^([ \t]*(?:#{1,6}[ \t]+|[-*+][ \t]+)?)(?:\*\*AB-\d+[ \t]*[:.]?\*\*|AB-\d+(?=[ \t]*(?:[:—]|$)))[ \t:.—-]*(\n+)?/gim;

/** The same after the editor has made HTML of it. */
const HTML_LABEL =
  /(<(?:p|li|h[1-6])\b[^<>]*>\s*)(?:<(strong|b)>AB-\d+\s*[:.]?<\/\2>|AB-\d+(?=\s*[:—<]))[\s:.—-]*/gi;

/**
 * Takes out the labels by which models plan a text in sections. The name of a product or room, such as "Order part AB-200
 * today", stays, and so does all else.
 */
export function stripAtomicBlockLabels(draft: string | null | undefined): string {
  return (draft ?? '')
    .replace(LABEL, (_label, lead: string, lineEnd?: string) => (lineEnd ? '' : lead))
    .replace(HTML_LABEL, '$1');
}
