import type { ReactNode } from 'react';
import { ITALIC } from '#shared/markdown/emphasis.js';
import { hideFormulas, hideSigns, showFormulas } from '#shared/markdown/formulas.js';
import { foldedPattern } from '#shared/texts/folded-pattern.js';
import { OutsideLink } from './outside-link.js';
import { RemoteImage } from './remote-image.js';
import { SearchMark } from './search-mark.js';

/** A web address within a sentence: in "(see https://example.org/a_(b).)" it ends before the full stop. */
const ADDRESS =
  /(?<address>https?:\/\/(?:[^\s<>()[\]"'`*]|\([^\s<>()[\]"'`*]*\))*(?:[^\s<>()[\]"'`*.,;:!?]|\([^\s<>()[\]"'`*]*\)))/;

/**
 * At each place the first pattern that fits counts, so bold comes before italic. Stars that stand apart from words
 * belong to a sum. The parts of an image have limits, or a text full of half images would take minutes.
 */
const MARKUP = [
  /\*\*\*(?![\s*])(?<both>[^*]+)(?<!\s)\*\*\*/,
  /\*\*(?!\s)(?<bold>(?:[^*]|\*(?!\*))+)(?<!\s)\*\*/,
  ITALIC,
  // Within a word they belong to it, as in a name from a program. The ranges are the letters of other languages.
  /(?<![\w`\u00c0-\u1fff\u3040-\ud7ff])_(?![\s_])(?<emphasis>[^_]+)(?<!\s)_(?![\w`\u00c0-\u1fff\u3040-\ud7ff])/,
  /`(?<code>[^`]+)`/,
  /(?<!~)~~(?![\s~])(?<struck>(?:[^~]|~(?!~))+)(?<!\s)~~(?!~)/,
  /!\[[^\]]{0,200}\]\((?<image>https?:\/\/(?:[^\s()]|\([^\s()]{0,200}\)){1,2000})\)/,
  ADDRESS,
].map(({ source }) => source);

/**
 * One line of Markdown as plain runs and elements. What stands within an element is not formatted again. Formulas that reach
 * over several lines may be hidden in it already.
 */
export function formatInlineMarkdown(written: string, term?: string): ReactNode[] {
  const line = hideFormulas(written);
  const patterns = term ? [...MARKUP, `(?<match>${findTerm(line, term)})`] : MARKUP;
  const runs: ReactNode[] = [];
  let end = 0;
  for (const found of line.matchAll(new RegExp(patterns.join('|'), 'gi'))) {
    if (found.index > end) runs.push(showFormulas(line.slice(end, found.index)));
    runs.push(renderMarkup(found, runs.length, term));
    end = found.index + found[0].length;
  }
  if (end < line.length) runs.push(showFormulas(line.slice(end)));
  return runs;
}

/** What the user looks for may stand in a formula, or be one. */
function findTerm(line: string, term: string): string {
  const forms = showFormulas(line) === line ? [term] : [term, hideFormulas(term), hideSigns(term)];
  return [...new Set(forms)].map(foldedPattern).join('|');
}

/** A text that a person has written: it stays as it is, only its web addresses become links. */
export function linkAddresses(text: string): ReactNode[] {
  // `split` also gives what the group in the pattern has matched: every second piece is an address.
  return text.split(new RegExp(ADDRESS, 'i')).map((piece, index) =>
    // biome-ignore lint/suspicious/noArrayIndexKey: the pieces have no other identity
    index % 2 ? <OutsideLink key={index} address={piece} term={undefined} /> : piece,
  );
}

function renderMarkup(found: RegExpMatchArray, key: number, term: string | undefined): ReactNode {
  const { 0: markup, groups = {} } = found;
  const shown = Object.entries(groups).map(([name, text]) => [name, text && showFormulas(text)] as const);
  const {
    both,
    bold,
    italic,
    emphasis = italic,
    code,
    struck,
    image,
    address,
    match,
  } = Object.fromEntries(shown);
  if (both) {
    return (
      <strong key={key}>
        <em>{both}</em>
      </strong>
    );
  }
  if (bold) return <strong key={key}>{bold}</strong>;
  if (emphasis) return <em key={key}>{emphasis}</em>;
  if (struck) return <s key={key}>{struck}</s>;
  if (image) return <RemoteImage key={key} markup={showFormulas(markup)} address={image} />;
  if (address) return <OutsideLink key={key} address={address} term={term} />;
  if (match) return <SearchMark key={key}>{match}</SearchMark>;
  return (
    <code key={key} className="rounded-[3px] bg-ink-faint/20 px-[3px] font-mono text-[0.92em]">
      {code}
    </code>
  );
}
