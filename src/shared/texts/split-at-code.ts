export type MarkdownPart = { text: string; isCode: boolean };

/** Code may also begin within a quote, or as an item of a list. */
const FENCE = /^((?:\s|>|[-*+]\s|\d{1,9}[.)]\s)*)(`{3,}|~{3,})(.*)$/s;
const INLINE_CODE = /((?<!`)`+[^`\n]+`+)/;

/**
 * Cuts Markdown into prose and code, which together are the whole text again: what corrects or judges a text must leave
 * its code alone.
 */
export function splitAtCode(markdown: string): MarkdownPart[] {
  const parts: MarkdownPart[] = [];
  let openFence = '';
  let isQuoted = false;

  // Each line with its end, so that nothing is lost.
  for (const line of markdown.match(/[^\n]*\n|[^\n]+$/g) ?? []) {
    const [, lead = '', fence = '', info = ''] = FENCE.exec(line.trimEnd()) ?? [];
    // With its quote, the code ends, too.
    if (isQuoted && !/^\s*>/.test(line)) openFence = '';
    if (openFence) {
      add(line, true);
      if (fence.startsWith(openFence) && !info && !/\w|[-*+]/.test(lead)) openFence = '';
    } else if (fence && !info.includes('`')) {
      openFence = fence;
      isQuoted = lead.includes('>');
      add(line, true);
    } else {
      for (const [index, text] of line.split(INLINE_CODE).entries()) add(text, index % 2 === 1);
    }
  }
  return parts;

  function add(text: string, isCode: boolean): void {
    const last = parts.at(-1);
    if (last?.isCode === isCode) last.text += text;
    else if (text) parts.push({ text, isCode });
  }
}

/** The same text with blanks for its code, in which "# install" is a comment. Every letter keeps its place. */
export function blankCode(markdown: string): string {
  return splitAtCode(markdown)
    .map(({ text, isCode }) => (isCode ? text.replace(/[^\n]/g, ' ') : text))
    .join('');
}
