import { cutAround } from '#lib/words/cut-around.js';
import { toPlainText } from '#shared/markdown/plain-text.js';
import { foldedPattern } from '#shared/texts/folded-pattern.js';
import { toLine } from '#shared/texts/to-line.js';

/** Two lines of the tree's width hold no more. */
const LENGTH = 90;
/** Where a word ends, though no blank stands there. */
const BLOCK_END = /<(?:\/(?:p|li|h[1-6]|td|th|pre|blockquote|div)|br)\b/gi;
/** Settings above a page that an import or the assistant has written. */
const SETTINGS = /^---\n[\s\S]*?\n---\n/;
/** What Markdown puts around words and before lines. */
const SIGNS = /^[ \t]*>[ \t]?|(?<![\p{L}\p{N}])[_*]+(?=\S)|(?<=\S)[_*]+(?![\p{L}\p{N}])/gmu;

/** The part of a page's text that holds what was looked for, and what marks it there. */
export function findPassage(content: string, query: string): { text: string; wanted: RegExp | null } {
  const text = toLine(readText(content));
  const literal = foldedPattern(query.trim());
  const word = `(?<![\\p{L}\\p{N}])${literal}`;
  const patterns = [`${word}(?![\\p{L}\\p{N}])`, word, literal].map((source) => new RegExp(source, 'giu'));
  const wanted = patterns.find((pattern) => text.search(pattern) >= 0) ?? null;
  return { text: wanted ? cutAround(text, wanted, LENGTH) : '', wanted };
}

function readText(content: string): string {
  if (!/^\s*</.test(content)) return toPlainText(content.replace(SETTINGS, '')).replace(SIGNS, '');
  const html = content.replace(BLOCK_END, ' $&');
  return new DOMParser().parseFromString(html, 'text/html').body.textContent;
}
