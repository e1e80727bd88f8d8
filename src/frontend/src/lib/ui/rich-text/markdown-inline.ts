import type { Mark, Node } from '@tiptap/pm/model';
import { escapeHtml } from '#shared/texts/escape-html.js';
import { KEPT_TAGS } from './kept-marks.js';
import { isAddressOf, writeTarget } from './markdown-address.js';
import { escapeFalseFormulas, hideInNodes, holdBlanks } from './written-formulas.js';

/** Marks written around the text, with the tags that serve where the signs would not be read as such. */
const SIGNS: Record<string, { sign: string; inner?: string; tag: string }> = {
  bold: { sign: '**', inner: '__', tag: 'strong' },
  italic: { sign: '*', inner: '_', tag: 'em' },
  strike: { sign: '~~', tag: 'del' },
};
/** Among marks of equal length, the first stands outside. */
const MARK_ORDER = ['bold', 'italic', 'strike', 'link', ...KEPT_TAGS];

/** What would be read as formatting within a line. Most underscores and brackets are harmless, and stay as they are. */
const MARKUP = new RegExp(
  [
    // An address is read as a whole.
    /(https?:\/\/[^\s<>*`~\\]+)/,
    /\\(?=[!-/:-@[-`{-~]|\s*$)/,
    /`/,
    // "2 * 3" and "2 ** 3" are sums.
    /(?<!\S\s\*{0,2})\*|\*(?!\*{0,2}\s\S)/,
    /(?<![\p{L}\p{N}])_(?!\s)|(?<!\s)_(?![\p{L}\p{N}])/u,
    // What could end a struck out text: "~5 minutes" does not.
    /(?<=\S)~/,
    /\[(?=[^\]]{0,999}\]\()/,
    /<(?=[a-z/!?][^<]*>)/,
    /&(?=#?\w+;)/,
  ]
    .map(({ source }) => source)
    .join('|'),
  'giu',
);

/** Part of a line, and the letters around it: on them depends whether a star formats the text. */
type Stretch = { nodes: readonly Node[]; before: string; after: string };

/** The text of a paragraph, with line breaks where it has them. `showFormulas` has to bring back the signs of its formulas. */
export function writeInline(content: readonly Node[], lineBreak = '\n'): string {
  const nodes = holdBlanks(content, lineBreak);
  const write = (nodes: readonly Node[]) => writeStretch({ nodes, before: '', after: '' }, []);
  const text = write(hideInNodes(nodes, lineBreak));
  return escapeFalseFormulas(text) ?? escapeFalseFormulas(write(nodes)) ?? text;
}

/** Writes a stretch as Markdown. `written` are the marks that already stand around it. */
function writeStretch({ nodes, before, after }: Stretch, written: readonly Mark[]): string {
  let text = '';
  for (let start = 0; start < nodes.length; ) {
    const { mark, end } = findLongestMark(nodes, start, written);
    const part = {
      nodes: nodes.slice(start, end),
      before: (text || before).slice(-2),
      after: end < nodes.length ? textFrom(nodes[end]!, written) : after,
    };
    const isWhole = end - start === nodes.length;
    const next = mark ? writeMarked(part, mark, written, isWhole) : writeLeaf(part.nodes[0]!, part.before);
    // "Good news![Read more](…)" would be an image.
    const isImage = next.startsWith('[') && text.endsWith('!');
    text = (isImage ? `${text.slice(0, -1)}\\!` : text) + next;
    start = end;
  }
  return text;
}

/** The mark that reaches furthest from here, and the place where it ends. */
function findLongestMark(nodes: readonly Node[], start: number, written: readonly Mark[]) {
  let longest: { mark?: Mark; end: number } = { end: start + 1 };
  for (const name of MARK_ORDER) {
    const mark = nodes[start]!.marks.find(({ type }) => type.name === name);
    if (!mark || mark.isInSet(written)) continue;
    let end = start + 1;
    while (end < nodes.length && mark.isInSet(nodes[end]!.marks)) end++;
    if (!longest.mark || end > longest.end) longest = { mark, end };
  }
  return longest;
}

function writeMarked(part: Stretch, mark: Mark, written: readonly Mark[], isWhole: boolean): string {
  const text = writeStretch(part, [...written, mark]);
  // Signs must touch the text that they belong to.
  const core = text.trim();
  if (!core) return text;
  const lead = text.slice(0, text.indexOf(core));
  const trail = text.slice(lead.length + core.length);
  const before = lead.slice(-2) || part.before;
  const after = trail || part.after;
  const isInner = !isWhole && written.some(({ type }) => SIGNS[type.name]?.inner);
  if (KEPT_TAGS.includes(mark.type.name)) return lead + writeTagged(core, mark) + trail;
  const marked =
    mark.type.name === 'link'
      ? writeLink(part.nodes, mark, core, before, after)
      : writeSigned(core, mark, before, after, isInner);
  return lead + marked + trail;
}

function writeTagged(text: string, { type: { name }, attrs }: Mark): string {
  const title = attrs.title ? ` title="${escapeHtml(attrs.title)}"` : '';
  return `<${name}${title}>${text}</${name}>`;
}

function writeSigned(text: string, { type }: Mark, before: string, after: string, isInner: boolean): string {
  const { sign, inner, tag } = SIGNS[type.name]!;
  const isAfterLetter = /[\p{L}\p{N}]$/u.test(before);
  const isBeforeLetter = /^[\p{L}\p{N}]/u.test(after);
  // Within a mark that is written with stars, another sign is used: three stars in a row do not tell which mark begins
  // or ends.
  const isNested = isInner && inner !== undefined;
  if (isNested && !isAfterLetter && !isBeforeLetter) return inner + text + inner;
  // Between a letter and a quotation mark, signs are read the other way round, and side by side they count as one.
  const isMisread =
    isNested ||
    /[*~]$/.test(before) ||
    // Between two numbers, stars belong to a sum.
    (/\d$/.test(before) && /^[*~]*\d/.test(text)) ||
    (/^\d/.test(after) && /\d[*~]*$/.test(text.slice(-8))) ||
    (isAfterLetter && /^[*~]*[\p{P}\p{S}]/u.test(text)) ||
    (isBeforeLetter && /[\p{P}\p{S}][*~]*$/u.test(text.slice(-8)));
  return isMisread ? `<${tag}>${text}</${tag}>` : sign + text + sign;
}

function writeLink(
  nodes: readonly Node[],
  { attrs }: Mark,
  text: string,
  before: string,
  after: string,
): string {
  const address = nodes.length === 1 ? (nodes[0]!.text ?? '') : '';
  if (!attrs.title && isAddressOf(address, attrs.href)) {
    const isAlone = !/[\p{L}\p{N}]$/u.test(before) && /^[.,;:!?)"'*]*(?:\s|$|<)/.test(after);
    if (isAlone && /[\p{L}\p{N}/]$/u.test(address)) return address;
    if (!address.startsWith('www.')) return `<${address}>`;
  }
  return `[${text}](${writeTarget(attrs.href, attrs.title)})`;
}

function writeLeaf(node: Node, before = ''): string {
  const text = node.text ?? '';
  if (node.type.name === 'hardBreak') return '\n';
  if (node.type.name === 'image') {
    const { src, alt, title } = node.attrs;
    return `![${(alt ?? '').replace(/[[\]\\]/g, '\\$&')}](${writeTarget(src, title)})`;
  }
  const marks = node.marks.map(({ type }) => type.name);
  if (marks.includes('asWritten')) return text;
  if (marks.includes('code')) return writeCodeSpan(text);
  const isSigned = marks.some((name) => name in SIGNS);
  const isBalanced = /^[^[\]]*(?:\[[^[\]]*\][^[\]]*)*$/.test(text);
  // A tilde means something only in struck out text, and a lone bracket only in a link.
  const rest = (marks.includes('strike') ? '~' : '') + (marks.includes('link') && !isBalanced ? '[]' : '');
  const escaped = escapeText(text, isSigned ? '*' : before);
  return rest ? escaped.replace(/\\.|./gsu, (sign) => (rest.includes(sign) ? `\\${sign}` : sign)) : escaped;
}

function writeCodeSpan(text: string): string {
  const ticks = [...text.matchAll(/`+/g)].map(([ticks]) => ticks.length);
  const fence = '`'.repeat(ticks.includes(1) ? Math.max(...ticks) + 1 : 1);
  const gap = fence.length > 1 || /^`|`$|^ (?= *\S).* $/.test(text) ? ' ' : '';
  return fence + gap + text + gap + fence;
}

function escapeText(text: string, before: string): string {
  // Whether a star or an underscore formats the text depends on the letter before it.
  const edge = /^\s/.test(text) ? ' ' : before;
  const neighbour = /[\p{L}\p{N}]$/u.test(edge) ? 'x' : /\S$/.test(edge) ? '.' : ' ';
  return (neighbour + text).replace(MARKUP, (sign, address) => address ?? `\\${sign}`).slice(1);
}

/** What the text after a stretch begins with, as far as it matters to how that is written. */
function textFrom(node: Node, written: readonly Mark[]): string {
  const isSigned = node.marks.some((mark) => MARK_ORDER.includes(mark.type.name) && !mark.isInSet(written));
  return isSigned ? '*' : writeLeaf(node);
}
