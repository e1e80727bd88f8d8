/*
 * Builds the two prompts of a source search: one asks a model for web queries, the other asks it
 * to rank the pages that those queries found. Both give a `system` text with the rules and the
 * output format, and a `user` text that puts the piece's facts on separate lines and ends by
 * repeating the request. They depend on their arguments alone, call no model and share no state.
 * JSON is only asked for here, so the reader of a reply has to check its form and its addresses.
 */
import type { WritingPiece } from '#shared/writing/writing.js';
import { when, writingTypeLine } from '../prompt-blocks/prompt-lines.js';
import type { FoundPage } from './find-pages.js';

/**
 * Only the first eight related keywords reach the query prompt: of twenty, the last twelve are
 * left out.
 */
const MAX_RELATED_KEYWORDS = 8;

type Ranking = {
  piece: WritingPiece;
  direction: string;
  /**
   * An upper bound that the prompt states twice. The model is asked to keep to it; nothing here
   * cuts the list.
   */
  resultCount: number;
  /**
   * Only the number of queries enters the prompt, not their wording.
   */
  queries: string[];
  candidates: FoundPage[];
};

export function composeQueryPrompt(piece: WritingPiece, direction: string, count: number) {
  const { title, brief, targetKeyword, relatedKeywords } = piece;
  // An empty list joins to an empty string, which then serves as the condition for the keyword
  // line.
  const related = relatedKeywords.slice(0, MAX_RELATED_KEYWORDS).join(', ');
  return {
    system: `You are a research librarian for a long-form writer. From the brief of a piece, write web search queries that surface useful outside sources (articles, reports, documentation, expert posts, data points) that the writer should consider citing.

Output EXACTLY ${count} search ${queryWord(count)} as a JSON array of strings.

Rules:
- Write what a knowledgeable researcher would type into a web search engine to find authoritative sources for this specific article.
- Vary the angle: foundational or definitional sources, recent developments or data, adjacent expert perspectives, mixed as the piece needs.
- 3-7 words per query. Specific enough to be relevant, broad enough to catch several authoritative sources.
- No brand or product name of the writer's own: it returns self-referential or competitor results.
- No quotation marks or special operators unless essential.

Output ONLY a JSON array — no preamble, no fences:
${count === 1 ? '["query 1"]' : '["query 1", "query 2", …]'}`,
    user: [
      writingTypeLine(piece),
      ...when(title, `Working title: ${title}`),
      ...when(brief.angleNotes, `Angle / framing notes:\n${brief.angleNotes}`),
      ...when(brief.audience, `Audience: ${brief.audience}`),
      ...when(targetKeyword, `Primary keyword: ${targetKeyword}`),
      ...when(related, `Related keywords: ${related}`),
      ...when(direction, `Editor's research direction (top priority): ${direction}`),
      `Return the JSON array of ${count} research search ${queryWord(count)} now.`,
    ].join('\n'),
  };
}

export function composeRankingPrompt({ piece, direction, resultCount, queries, candidates }: Ranking) {
  const { title, brief, targetKeyword } = piece;
  return {
    system: `You are a research curator. Rank the candidate outside sources below by how useful each would be as a citation in the article that is being planned.

Rules:
- You MUST pick from the candidate list. Do NOT invent sources.
- Authoritative, substantive sources (research papers, recognised publications, expert blogs, official documentation) come before thin or promotional pages.
- Each pick gets a one-sentence rationale of about 15-25 words that says how this source helps this article: the claim it supports, the context or the perspective it adds.
- Diversity over volume: a mix of source kinds (data, definition, perspective, recent development) instead of near-identical articles.
- Each URL must be different (no duplicates).

Return up to ${resultCount} picks, ranked from most to least useful.

OUTPUT FORMAT (mandatory, no preamble, no fences):
[{"url": "<exact URL from the candidate list>", "rationale": "<one sentence on why this source fits the article>"}]`,
    user: [
      writingTypeLine(piece),
      ...when(title, `Title: ${title}`),
      ...when(brief.angleNotes, `Angle: ${brief.angleNotes}`),
      ...when(brief.audience, `Audience: ${brief.audience}`),
      ...when(targetKeyword, `Primary keyword: ${targetKeyword}`),
      ...when(direction, `Research direction: ${direction}`),
      `Candidate sources from ${queries.length} search ${queryWord(queries.length)}:`,
      candidates.map(describePage).join('\n\n'),
      `Return the JSON array of up to ${resultCount} ranked picks with rationales now.`,
    ].join('\n'),
  };
}

/**
 * `map` counts from 0 and the list from 1, so the first page of c.org starts with `1. [c.org]`.
 * The address stands unshortened on its own line, because the model has to repeat it exactly in
 * its picks.
 */
function describePage({ host, title, url, snippet }: FoundPage, index: number): string {
  return `${index + 1}. [${host}] ${title}\n   ${url}\n   Snippet: ${snippet}`;
}

/**
 * Only 1 takes the singular; 0 gives "queries" as well.
 */
function queryWord(count: number): string {
  return count === 1 ? 'query' : 'queries';
}
