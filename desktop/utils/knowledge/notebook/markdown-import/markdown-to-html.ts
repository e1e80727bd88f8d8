import { Marked, Tokenizer } from 'marked';
import { cleanHtml, escapeHtml } from './clean-html.js';

/** Longer texts would keep all requests waiting while they are converted. */
const MAX_LENGTH = 100_000;
/** Each star without a partner costs a search of its whole paragraph, and no author leaves so many. */
const MOST_LONE_STARS = 300;

let loneStars = { paragraph: '', count: 0 };

const marked = new Marked({
  gfm: true,
  breaks: true,
  tokenizer: {
    // Footnotes look like definitions of links, which readers never see.
    def: () => undefined,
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
      if (list.ordered || !list.items.every(({ task }) => task)) return false;
      const items = list.items.map(({ checked, tokens }) => {
        const content = this.parser.parse(tokens).replace(/^(<p>)?\[.\] ?/, '$1');
        return `<li data-type="taskItem" data-checked="${Boolean(checked)}">${content}</li>`;
      });
      return `<ul data-type="taskList">${items.join('')}</ul>`;
    },
    // Among other items it stays as written.
    checkbox: ({ checked }) => (checked ? '[x] ' : '[ ] '),
    code: ({ text }) => preformatted(text),
  },
});

/** Turns a page of an export into one of the notebook, which may be shown anywhere. */
export function markdownToHtml(markdown: string): string {
  if (markdown.length > MAX_LENGTH) return preformatted(markdown);
  try {
    return cleanHtml(marked.parse(markdown, { async: false }).trim());
  } catch {
    // Thousands of quotes within each other are too deep.
    return preformatted(markdown);
  }
}

function preformatted(text: string): string {
  return `<pre><code>${escapeHtml(text.replace(/\n$/, ''))}</code></pre>`;
}
