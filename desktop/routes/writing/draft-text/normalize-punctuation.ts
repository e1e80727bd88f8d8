import { splitAtCode } from '#shared/texts/split-at-code.js';

export type PunctuationOptions = {
  quoteStyle?: 'straight' | 'preserve';
  normalizeHtmlEntities?: boolean;
  normalizeDashes?: boolean;
  normalizeNbsp?: boolean;
};

/** `kind` is shown to the user. */
export type PunctuationChange = { kind: string; count: number };

type Rule = {
  kind: string;
  pattern: RegExp;
  replacement: string;
  /** What stands for it inside a tag; null where tags keep what they have. */
  inTags?: string | null;
};

const TAG = /(<pre\b[^<>]*>[\s\S]*?<\/pre>|<code\b[^<>]*>[\s\S]*?<\/code>|<[^<>]+>)/i;

type Stretch = { text: string; kind: 'prose' | 'tag' | 'code' };

const ENTITIES: Rule[] = [
  { kind: 'em-dash entity', pattern: /&(?:mdash|#8212|#x2014);/gi, replacement: '—' },
  { kind: '&dash; entity', pattern: /&dash;/gi, replacement: '—' },
  { kind: 'en-dash entity', pattern: /&(?:ndash|#8211|#x2013);/gi, replacement: '–' },
  { kind: 'ellipsis entity', pattern: /&(?:hellip|#8230|#x2026);/gi, replacement: '…' },
];
// A bare quotation mark would end the attribute in which it stands.
const QUOTE_ENTITIES: Rule[] = [
  {
    kind: 'curly-double-quote entity',
    pattern: /&(?:[lr]dquo|#822[01]|#x201[CD]);/gi,
    replacement: '"',
    inTags: '&quot;',
  },
  {
    kind: 'curly-single-quote entity',
    pattern: /&(?:[lr]squo|#821[67]|#x201[89]);/gi,
    replacement: "'",
    inTags: '&#39;',
  },
];
/** By several in a row, or one alone on its line, the editor keeps the space that somebody has left in a text. */
const LONE_SPACE = /(?<![ \u00a0])(?!(?<=\n)\u00a0\n)\u00a0(?![ \u00a0])/;
const SPACES: Rule[] = [
  {
    kind: 'non-breaking space',
    pattern: new RegExp(`&(?:nbsp|#160|#xa0);|${LONE_SPACE.source}`, 'gi'),
    replacement: ' ',
  },
];
const DASHES: Rule[] = [
  { kind: 'double-hyphen → em-dash', pattern: /[^\S\r\n]--[^\S\r\n]/g, replacement: ' — ' },
];
const DOUBLE_QUOTES: Rule[] = [
  { kind: 'curly double quote → straight', pattern: /[“”]/g, replacement: '"', inTags: null },
];
const SINGLE_QUOTES: Rule[] = [
  { kind: 'curly single quote / apostrophe → straight', pattern: /[‘’]/g, replacement: "'", inTags: null },
];
/** “ ends what „ has begun, and ‘ what ‚ has: no straight mark goes with these. */
const LOW_DOUBLE = /„|&(?:bdquo|#8222|#x201E);/i;
const LOW_SINGLE = /‚|&(?:sbquo|#8218|#x201A);/i;

/** Brings a text that was put together from several hands to one way of writing. Code stays as it is. */
export function normalizePunctuation(
  text: string | null | undefined,
  {
    quoteStyle = 'straight',
    normalizeHtmlEntities = true,
    normalizeDashes = true,
    normalizeNbsp = true,
  }: PunctuationOptions = {},
): { text: string; changes: PunctuationChange[] } {
  const isStraight = quoteStyle === 'straight';
  const hasLowDouble = LOW_DOUBLE.test(text ?? '');
  const rules = [
    ...(normalizeHtmlEntities ? ENTITIES : []),
    ...(normalizeHtmlEntities && isStraight && !hasLowDouble ? QUOTE_ENTITIES : []),
    ...(normalizeNbsp ? SPACES : []),
    ...(normalizeDashes ? DASHES : []),
    ...(isStraight && !hasLowDouble ? DOUBLE_QUOTES : []),
    ...(isStraight && !LOW_SINGLE.test(text ?? '') ? SINGLE_QUOTES : []),
  ];
  const stretches = splitAtCode(text ?? '').flatMap((part) =>
    part.isCode ? { text: part.text, kind: 'code' as const } : splitAtTags(part.text),
  );
  const changes = rules.map((rule) => ({ kind: rule.kind, count: applyRule(rule, stretches) }));
  return {
    text: stretches.map((stretch) => stretch.text).join(''),
    changes: changes.filter(({ count }) => count > 0),
  };
}

/** "2× em-dash entity, 1× non-breaking space" */
export function summarizePunctuationChanges(changes: PunctuationChange[] | null | undefined): string {
  return (changes ?? []).map(({ kind, count }) => `${count}× ${kind}`).join(', ');
}

function splitAtTags(text: string): Stretch[] {
  return text.split(TAG).map((part, index) => {
    if (index % 2 === 0) return { text: part, kind: 'prose' };
    return { text: part, kind: /^<(?:pre|code)\b/i.test(part) ? 'code' : 'tag' };
  });
}

function applyRule({ pattern, replacement, inTags = replacement }: Rule, stretches: Stretch[]): number {
  let count = 0;
  for (const stretch of stretches) {
    const instead = stretch.kind === 'prose' ? replacement : stretch.kind === 'tag' ? inTags : null;
    if (instead === null) continue;
    stretch.text = stretch.text.replace(pattern, () => {
      count += 1;
      return instead;
    });
  }
  return count;
}
