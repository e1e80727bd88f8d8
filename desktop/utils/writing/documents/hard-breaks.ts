import { createMarkdownReader } from '#shared/markdown/read-markdown.js';

const readMarkdown = createMarkdownReader({});

/** Blocks that hold text, in paragraphs of their own or of their items. */
const TEXT_BLOCK = /^<(?:p|[uo]l|blockquote)\b/;
const WRITTEN_HTML = /^\s*<(?:p|div|h\d|[uo]l|table|blockquote|pre|section|article)\b/i;
const LEAD = /^[\s>]*(?:(?:[-*+]|\d+[.)])\s+)*/;
const FENCE = /^(`{3,}|~{3,})/;
/** What begins a block of its own below a line, or ends one. */
const OTHER_BLOCK = /^[\s>]*(?:$|[-*+]\s|\d+[.)]\s|#{1,6}\s|\||`{3}|~{3}|=+\s*$|-+\s*$)/;
const BROKEN = /(?: {2}|\\|<br ?\/?>)$/;

/**
 * Markdown that keeps its lines in other programs. Here each line of a text is one for its reader; elsewhere, the lines of an
 * address run together without two blanks at their ends.
 */
export function writeHardBreaks(markdown: string): string {
  return readMarkdown(markdown)
    .map(({ source, html }) =>
      TEXT_BLOCK.test(html) && !WRITTEN_HTML.test(source) ? breakLines(source, html) : source,
    )
    .join('');
}

function breakLines(block: string, html: string): string {
  const lines = block.split('\n');
  // Nothing begins within a paragraph: "3. Stock" can be a line of an address.
  const otherBlock = html.startsWith('<p') ? /^\s*$/ : OTHER_BLOCK;
  let openFence = '';
  return lines
    .map((line, index) => {
      const text = line.replace(LEAD, '').trimEnd();
      const [fence = ''] = FENCE.exec(text) ?? [];
      const isCode = Boolean(openFence || fence);
      if (!openFence) openFence = fence;
      else if (fence.startsWith(openFence)) openFence = '';
      const isOther =
        isCode || !text || /^(?:\||#{1,6}\s)/.test(text) || BROKEN.test(line.replace(/\r$/, ''));
      return isOther || otherBlock.test(lines[index + 1] ?? '') ? line : line.replace(/[ \t]*(?=\r?$)/, '  ');
    })
    .join('\n');
}
