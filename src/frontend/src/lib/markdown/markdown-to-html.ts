import { Marked, Tokenizer, type Tokens } from 'marked';

/** What HTML within Markdown may stand for. All other tags, such as `<your-name>`, are what somebody wrote. */
const KNOWN_TAG =
  /^<\/?(?:a(?=>|\s[^>]*\bhref)|b|blockquote|br|code|del|div|em|h[1-6]|hr|i|img|li|ol|p|pre|s|section|span|strong|table|tbody|td|tfoot|th|thead|tr|ul)(?=[\s/>])/i;
const TAG_OR_COMMENT = /<!--.*?-->|<a\s(?![^>]*\bhref)[^>]*><\/a>|<[/!?a-z][^<>]*>/gis;
/** A place to link to. */
const ANCHOR = /^<a\s(?![^>]*\bhref)[^>]*><\/a>/i;
/** An element at the start of lines that are Markdown again below it. */
const HTML_ABOVE_TEXT = /^<(?:(\w+).*?<\/\1>|(?:br|hr|img)\b[^>]*>)[ \t]*\n(?=[^\s<])/is;
/** Settings in front of a text, as site generators read them. */
const FRONT_MATTER = /^---\n(?:[\w-]+:.*\n|[ \t-].*\n)+---(?:\n|$)/;
/** Each star without a partner costs a search of its whole paragraph, and no author leaves so many. */
const MOST_LONE_STARS = 300;

let loneStars = { paragraph: '', count: 0 };

const marked = new Marked({
  gfm: true,
  breaks: true,
  tokenizer: {
    // Footnotes and lists of sources look like definitions of links, which readers never see.
    def: () => undefined,
    html(text) {
      const html = Tokenizer.prototype.html.call(this, text);
      const [raw] = (html && HTML_ABOVE_TEXT.exec(html.raw)) ?? [];
      return html && raw ? { ...html, raw, text: raw } : html;
    },
    tag(text) {
      const [raw] = ANCHOR.exec(text) ?? [];
      return raw ? { type: 'html', raw, text: raw, block: false, inLink: false, inRawBlock: false } : false;
    },
    emStrong(text, paragraph, previous) {
      if (paragraph !== loneStars.paragraph) loneStars = { paragraph, count: 0 };
      if (loneStars.count > MOST_LONE_STARS) return undefined;
      const emphasis = Tokenizer.prototype.emStrong.call(this, text, paragraph, previous);
      if (!emphasis) loneStars.count++;
      return emphasis;
    },
  },
  renderer: {
    list(list) {
      if (list.ordered || !list.items.every(isTask)) return false;
      const items = list.items.map((item) => taskItem(this.parser.parse(item.tokens)));
      return `<ul data-type="taskList">${items.join('')}</ul>`;
    },
    // Among other items it stays as written.
    checkbox: ({ checked }) => (checked ? '[x] ' : '[ ] '),
    code: ({ text, lang }) =>
      `<pre><code${lang ? ` class="language-${escapeHtml(lang)}"` : ''}>${escapeHtml(text.replace(/\n$/, ''))}</code></pre>`,
    html({ text, block }) {
      if (block && !KNOWN_TAG.test(text.trimStart())) return asWritten(text, 'pre');
      return text.replace(TAG_OR_COMMENT, (tag) => (KNOWN_TAG.test(tag) ? tag : asWritten(tag, 'span')));
    },
  },
});

/**
 * HTML for the rich-text editor and for documents. Single line breaks stay, and whatever HTML cannot say is kept as
 * written, in elements with `data-as-written`.
 */
export function markdownToHtml(markdown: string): string {
  const text = markdown.replace(/\r\n?/g, '\n');
  const [settings = ''] = FRONT_MATTER.exec(text) ?? [];
  try {
    const html = marked.parse(text.slice(settings.length), { async: false });
    return settings ? asWritten(settings, 'pre') + html : html;
  } catch {
    // Thousands of quotes within each other are too deep for any reader.
    return asWritten(text, 'pre');
  }
}

/** Also one that has nothing but its box yet. */
function isTask({ task, text }: Tokens.ListItem): boolean {
  return task || /^\[[ x]\]$/i.test(text);
}

/** From the content of an item, which begins with its box as written. */
function taskItem(content: string): string {
  const [start = '', paragraph = '', sign = ' '] = /^(<p>)?\[(.)\] ?/.exec(content) ?? [];
  const isChecked = sign !== ' ';
  const box = `<label><input type="checkbox"${isChecked ? ' checked' : ''}></label>`;
  const text = paragraph + content.slice(start.length);
  return `<li data-type="taskItem" data-checked="${isChecked}">${box}<div>${text}</div></li>`;
}

function asWritten(text: string, element: 'pre' | 'span'): string {
  return `<${element} data-as-written>${escapeHtml(text.replace(/\n+$/, ''))}</${element}>`;
}

function escapeHtml(text: string): string {
  return text.replace(/&/g, '&amp;').replace(/</g, '&lt;').replace(/"/g, '&quot;');
}
