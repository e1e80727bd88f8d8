import { changeProse, hideCodeComments } from './code-parts.js';

/** What finalising writes above its summary and its questions. */
export const SUMMARY_LEAD = "**Here's what you'll learn when you read this article:**";
export const QUESTIONS_HEADING = '## Frequently Asked Questions';

/** A block begins where `start` matches, and goes on up to `end`, or to the end of the text. */
type BlockShape = { start: RegExp; end?: RegExp };

const LEAD = "Here['’]?s?\\s+(?:is\\s+)?what\\s+you['’]?ll\\s+learn";

const BLOCKS: BlockShape[] = [
  {
    start: new RegExp(`\\*\\*\\s*${LEAD}[^*\\n]*\\*\\*\\s*\\n(?:[ \\t]*[-*+][ \\t]+.+(?:\\n|$))+\\n*`, 'gi'),
  },
  {
    start: new RegExp(
      `<p>\\s*<strong>\\s*${LEAD}[^<]*</strong>\\s*</p>\\s*<ul\\b[^<>]*>[\\s\\S]*?</ul>`,
      'gi',
    ),
  },
  // A heading on the first line is the text's own.
  {
    start: /(?<=\n)##[^\S\n]+Frequently\s+Asked\s+Questions\b/gi,
    end: /(?<=\n)##?[^\S\n]|<h[12]\b/i,
  },
  {
    start: /(?<=\n)###[^\S\n]+Frequently\s+Asked\s+Questions\b/gi,
    end: /(?<=\n)#{1,3}[^\S\n]|<h[1-3]\b/i,
  },
  { start: /<h2>\s*Frequently\s+Asked\s+Questions\b/gi, end: /<h[12]\b|(?<=\n)##?[^\S\n]/i },
  { start: /<h3>\s*Frequently\s+Asked\s+Questions\b/gi, end: /<h[1-3]\b|(?<=\n)#{1,3}[^\S\n]/i },
  { start: /(?<=\n)#{2,3}[^\S\n]+Sources[^\S\n]*(?=\n|$)/gi, end: /(?<=\n)#{2,3}[^\S\n]/ },
  { start: /<h[23]>\s*Sources\s*<\/h[23]>/gi, end: /<h[23]\b/i },
];

/**
 * Takes out the summary, the questions and the sources that finalising has put around a text, so that it can run again.
 * With `writtenBlocks`, which is all that it ever wrote there, a block goes only when each of its lines comes from them:
 * authors write summaries, questions and lists of sources too.
 */
export function stripFinalizeArtifacts(draft: string | null | undefined, writtenBlocks?: string[]): string {
  const isOurs = writtenBlocks ? recogniseLines(writtenBlocks) : () => true;
  const body = BLOCKS.reduce((text, shape) => cutBlock(text, shape, isOurs), draft ?? '');
  return changeProse(body, (prose) => prose.replace(/\n{3,}/g, '\n\n')).trimEnd();
}

function cutBlock(text: string, { start, end }: BlockShape, isOurs: (block: string) => boolean): string {
  const visible = hideCodeComments(text);
  for (const { 0: opening, index } of visible.matchAll(start)) {
    const contentStart = index + opening.length;
    const length = end ? visible.slice(contentStart).search(end) : 0;
    const blockEnd = length < 0 ? text.length : contentStart + length;
    if (isOurs(text.slice(index, blockEnd))) return text.slice(0, index) + text.slice(blockEnd);
  }
  return text;
}

function recogniseLines(writtenBlocks: string[]): (block: string) => boolean {
  const written = new Set(writtenBlocks.flatMap(readLines));
  const headings = new Set([SUMMARY_LEAD, QUESTIONS_HEADING].flatMap(readLines));
  return (block) => {
    // Authors use the same headings.
    const lines = readLines(block).filter((line) => !headings.has(line));
    return lines.length > 0 && lines.every((line) => written.has(line));
  };
}

/** Only the letters of each line: the editor writes the same text with other marks, or as HTML. */
function readLines(text: string): string[] {
  return text
    .replace(/<\/?(?:p|li|ul|ol|h[1-6]|br)\b[^<>]*>/gi, '\n')
    .split('\n')
    .map((line) =>
      line
        .replace(/<[^<>]*>|&#?\w+;/g, '')
        .replace(/[^\p{L}\p{M}\p{N}]+/gu, '')
        .toLowerCase(),
    )
    .filter(Boolean);
}
