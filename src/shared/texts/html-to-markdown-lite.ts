import { keepLetterForms } from './letter-forms.js';
import { replaceElements } from './match-elements.js';

const ENTITIES: [RegExp, string][] = [
  [/&nbsp;/g, ' '],
  [/&quot;/g, '"'],
  [/&#39;|&apos;/g, "'"],
  [/&lt;/g, '<'],
  [/&gt;/g, '>'],
  // Last, or "&amp;lt;" would end as a tag.
  [/&amp;/g, '&'],
];

/** In this order: a listing keeps no formatting. */
const ELEMENTS: [names: string, write: Parameters<typeof replaceElements>[2]][] = [
  ['pre', ({ content }) => `\n\n\`\`\`\n${content.replace(/<[^<>]*>/g, '').trimEnd()}\n\`\`\`\n\n`],
  ['table', ({ content }) => `\n\n${writeRows(content)}\n\n`],
  [
    'a',
    ({ attributes, content }) => {
      const address = readAttribute(attributes, 'href');
      return address ? `[${content}](${encodeBrackets(address)})` : content;
    },
  ],
  ['strong|b', ({ content }) => `**${content}**`],
  ['em|i', ({ content }) => `*${content}*`],
  ['code', ({ content }) => `\`${content}\``],
  ['q', ({ content }) => `“${content}”`],
  ['h[1-3]', ({ name, content }) => `\n\n${'#'.repeat(Number(name[1]))} ${content.trim()}\n\n`],
  [
    'blockquote',
    ({ content }) =>
      `\n\n${writeParts(content)
        .trim()
        .replace(/^(?=(.?))/gm, (_start, first) => (first ? '> ' : '>'))}\n\n`,
  ],
];

/** The tags of lists and items. The editor wraps the text of each item in a paragraph, which must not part it from its sign. */
const LIST_TAG =
  /<(\/?)([uo])l(\s[^<>]*)?>|<li(?:\s[^<>]*)?>\s*(?:<p(?:\s[^<>]*)?>\s*)?|(?:<\/p>\s*)?<\/li>/gi;

/**
 * Markdown for readers that know headings, lists, quotations, pictures, listings, tables and paragraphs, each a block of its
 * own: the places of the interface that show a page of the notebook.
 */
export function htmlToMarkdownLite(html: unknown): string {
  if (typeof html !== 'string') return '';
  const markdown = writeParts(
    ELEMENTS.reduce((text, [names, write]) => replaceElements(text, names, write), keepLetterForms(html)),
  );
  return ENTITIES.reduce((text, [entity, character]) => text.replace(entity, character), markdown).trim();
}

/** What is left once the elements are written that need their whole content. */
function writeParts(html: string): string {
  return writeLists(html)
    .replace(/<img\b([^<>]*)>/gi, (_image, attributes: string) => {
      const source = readAttribute(attributes, 'src');
      return source ? `\n\n![${readAttribute(attributes, 'alt')}](${encodeBrackets(source)})\n\n` : '';
    })
    .replace(/<br\s*\/?>/gi, '\n\n')
    .replace(/<p(?:\s[^<>]*)?>\s*|<\/p>/gi, '\n\n')
    .replace(/<\/?[a-z][a-z\d]*(?=[\s/>])[^<>]*>/gi, '')
    .replace(/\n{3,}/g, '\n\n');
}

function writeLists(html: string): string {
  /** The next number of each open list, and null for bullets. */
  const numbers: (number | null)[] = [];
  return html.replace(LIST_TAG, (tag, slash?: string, kind?: string, attributes = '') => {
    if (kind && slash) numbers.pop();
    else if (kind)
      numbers.push(kind.toLowerCase() === 'o' ? Number(readAttribute(attributes, 'start') || 1) : null);
    if (kind || tag.endsWith('</li>')) return '\n';
    const number = numbers.at(-1) ?? null;
    if (number === null) return '\n- ';
    numbers[numbers.length - 1] = number + 1;
    return `\n${number}. `;
  });
}

/** Without their lines, the words of a table would run into each other. */
function writeRows(html: string): string {
  const [titles, ...rows] = html.split(/<tr\b[^<>]*>/i).slice(1);
  const cells = (titles ?? '').split(/<t[hd]\b[^<>]*>/i).length - 1;
  return [titles ?? '', ...rows]
    .map((row) => row.split(/<t[hd]\b[^<>]*>/i).slice(1))
    .map((row) => row.map((cell) => cell.replace(/<\/?(?:p|br|t\w+)\b[^<>]*>|\s+/gi, ' ').trim()))
    .map((row) => `| ${row.join(' | ')} |`)
    .toSpliced(1, 0, `|${' --- |'.repeat(cells)}`)
    .join('\n');
}

function readAttribute(attributes: string, name: string): string {
  const match = new RegExp(`\\s${name}\\s*=\\s*(?:"([^"]*)"|'([^']*)')`, 'i').exec(attributes);
  return match?.[1] ?? match?.[2] ?? '';
}

/** A bracket within an address would end the Markdown link. */
function encodeBrackets(address: string): string {
  return address.replace(/\(/g, '%28').replace(/\)/g, '%29');
}
