import type { Tokens } from 'marked';
import { asWritten, createMarkdownReader } from '#shared/markdown/read-markdown.js';
import { escapeHtml } from '#shared/texts/escape-html.js';

/** The tags that count as HTML within Markdown. All others, such as `<your-name>`, are text that somebody wrote. */
const KNOWN_TAG =
  /^<\/?(?:a(?=>|\s[^>]*\bhref)|b|blockquote|br|code|del|div|em|h[1-6]|hr|i|img|li|ol|p|pre|s|section|span|strong|table|tbody|td|tfoot|th|thead|tr|ul)(?=[\s/>])|^<\/?(?:ins|kbd|mark|small|sub|sup|u)>|^<(?:\/abbr|abbr title="[^"<>]*")>/i;
/** A block of nothing but such tags stands around other blocks, which are Markdown again. */
const LONE_TAGS = /^\s*(?:<\/?(?:div|section)\b[^<>]*>\s*)+$/i;
const TAG_OR_COMMENT = /<!--.*?(?:-->|$)|<a\s(?![^<>]*\bhref)[^<>]*><\/a>|<[/!?a-z][^<>]*>/gis;

/**
 * Reads Markdown for the rich-text editor. Single line breaks stay, and whatever HTML cannot say is kept as written, in
 * elements with `data-as-written`.
 */
export const readMarkdown = createMarkdownReader({
  list(list) {
    if (list.ordered || !list.items.every(isTask)) return false;
    const items = list.items.map((item) => taskItem(this.parser.parse(item.tokens)));
    return `<ul data-type="taskList">${items.join('')}</ul>`;
  },
  // In a list that also has items without a box, the box stays as written.
  checkbox: ({ checked }) => (checked ? '[x] ' : '[ ] '),
  code: ({ text, lang }) =>
    `<pre><code${lang ? ` class="language-${escapeHtml(lang)}"` : ''}>${escapeHtml(text.replace(/\n$/, ''))}</code></pre>`,
  html({ text, block }) {
    if (block && (LONE_TAGS.test(text) || !KNOWN_TAG.test(text.trimStart()))) return asWritten(text);
    return text.replace(TAG_OR_COMMENT, (tag) => (KNOWN_TAG.test(tag) ? tag : asWritten(tag, 'span')));
  },
  // The links that use a definition find it anyway. It stays as written, so that the user can see and change it.
  def: ({ raw }) => asWritten(raw),
});

export function markdownToHtml(markdown: string): string {
  return readMarkdown(markdown)
    .map(({ html }) => html)
    .join('');
}

/** Whether an item is a task, also while it has nothing but its box. */
function isTask({ task, text }: Tokens.ListItem): boolean {
  return task || /^\[[ x]\]$/i.test(text);
}

/** The HTML of a task. The content of its item begins with the box as written. */
function taskItem(content: string): string {
  const [start = '', paragraph = '', sign = ' '] = /^(<p>)?\[(.)\] ?/.exec(content) ?? [];
  const isChecked = sign !== ' ';
  const box = `<label><input type="checkbox"${isChecked ? ' checked' : ''}></label>`;
  const text = paragraph + content.slice(start.length);
  return `<li data-type="taskItem" data-checked="${isChecked}">${box}<div>${text}</div></li>`;
}
