/*
 * Builds the final text from a cleaned body and the blocks written for it. Places are looked up in
 * a copy with code comments hidden, then used to cut the real text.
 */
import { matchElements } from '#shared/texts/match-elements.js';
import type { FinalizeOutput } from '#shared/writing/writing-steps.js';
import { hideCodeComments } from '../draft-text/code-parts.js';
import { QUESTIONS_HEADING, SUMMARY_LEAD } from '../draft-text/finalize-artifacts.js';

const MARKDOWN_TITLE = /^#[^\S\n]+\S.*$/gm;
const SOURCES_HEADING = /^##[^\S\n]+Sources/im;

/** Puts the summary below the title, and the questions before the sources or at the end. */
export function assembleFinalDraft(body: string, bullets: string[], faqs: FinalizeOutput['faqs']): string {
  const withSummary = bullets.length > 0 ? insertSummary(body, composeSummary(bullets)) : body;
  return faqs.length > 0 ? insertQuestions(withSummary, composeQuestions(faqs)) : withSummary;
}

/**
 * composeBlocks uses this as well, to rebuild what an earlier run wrote for pieces without a
 * stored list. A changed layout would no longer equal the block in those drafts.
 */
export function composeSummary(bullets: string[]): string {
  return `${SUMMARY_LEAD}\n\n${bullets.map((bullet) => `- ${bullet}\n`).join('')}`;
}

export function composeQuestions(faqs: FinalizeOutput['faqs']): string {
  const pairs = faqs.map(({ question, answer }) => `**${question}**\n\n${answer}`);
  return `${QUESTIONS_HEADING}\n\n${pairs.join('\n\n')}\n`;
}

function insertSummary(text: string, summary: string): string {
  // The positions found here are applied to the original text, so hiding must keep each character
  // in its place.
  const visible = hideCodeComments(text);
  const headings = Array.from(visible.matchAll(MARKDOWN_TITLE), ({ 0: line, index }) => ({
    start: index,
    end: index + line.length,
  }));
  // Whichever title comes first wins, Markdown or HTML. Without one, the summary opens the text.
  const [title] = [...headings, ...matchElements(visible, 'h1')].sort((a, b) => a.start - b.start);
  const position = title?.end ?? 0;
  // Drops the blank lines after the title but keeps the indentation of the first line with text.
  const rest = text.slice(position).replace(/^\s*\n/, '');
  // Without the empty line, the first paragraph would become part of the last bullet.
  return `${text.slice(0, position)}${title ? '\n\n' : ''}${summary}\n${rest}`;
}

function insertQuestions(text: string, questions: string): string {
  const position = hideCodeComments(text).search(SOURCES_HEADING);
  if (position < 0) return `${text.trimEnd()}\n\n${questions}\n`;
  return `${text.slice(0, position).trimEnd()}\n\n${questions}\n\n${text.slice(position)}`;
}
