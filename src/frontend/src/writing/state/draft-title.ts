import { splitAtCode } from '../../../../shared/split-at-code.js';

const HEADING = /^#[ \t]+(.*)$/m;
const HTML_HEADING = /<h1\b[^<>]*>([\s\S]*?)<\/h1>/i;

/** The title that the heading of a draft carries, or an empty text. */
export function titleFromDraft(draft: string): string {
  const heading = findHeading(draft);
  if (heading) return unescapeMarkdown(heading.text).trim();
  const [, html = ''] = HTML_HEADING.exec(draft) ?? [];
  return html && new DOMParser().parseFromString(html, 'text/html').body.textContent.trim();
}

/** The draft with its heading carrying this title; the very same text when it already does. */
export function withDraftTitle(draft: string, title: string): string {
  const wanted = title.replace(/\s+/g, ' ').trim();
  // An empty draft waits to be written, and a heading alone would pass for a text to refine.
  if (!wanted || !draft.trim() || titleFromDraft(draft) === wanted) return draft;
  const heading = findHeading(draft);
  if (heading)
    return draft.slice(0, heading.start) + wanted + draft.slice(heading.start + heading.text.length);
  if (HTML_HEADING.test(draft)) {
    const html = wanted.replace(/&/g, '&amp;').replace(/</g, '&lt;');
    return draft.replace(HTML_HEADING, () => `<h1>${html}</h1>`);
  }
  return `# ${wanted}\n\n${draft}`;
}

/** The first heading of level 1 that is no comment in a block of code. */
function findHeading(markdown: string): { text: string; start: number } | null {
  let position = 0;
  for (const { text, isCode } of splitAtCode(markdown)) {
    const match = isCode ? null : HEADING.exec(text);
    if (match) {
      const [line, title = ''] = match;
      return { text: title, start: position + match.index + line.length - title.length };
    }
    position += text.length;
  }
  return null;
}

function unescapeMarkdown(text: string): string {
  return text.replace(/\\([!-/:-@[-`{-~])/g, '$1');
}
