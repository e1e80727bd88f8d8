/*
 * Holds the instructions for the two model calls of a blog post and composes the request that goes
 * with each. The system prompts fix the shape of the answer, and the requests supply the article
 * and what is known about it. The key names in the prompts have to match the fields of the stored
 * output, since finalizePost passes either one to the same readers.
 */
import type { WritingPiece } from '#shared/writing/writing.js';
import { when, writingTypeLine } from '../prompt-blocks/prompt-lines.js';

/**
 * finalizePost sends this without a schema, unlike the fact-check, so the answer's shape is
 * spelled out in the text alone. Renaming the key here means changing its reader too.
 */
export const FINALIZE_META_SYSTEM_PROMPT = `Generate a meta description for a blog post. Return JSON only: one object with exactly one key. The call runs in JSON mode, and a reply that is not JSON is rejected.

Task: write a meta description for the article below. Specifically:
- 150 characters max (search snippets are cut at about 155 to 160).
- Lead with the article's primary topic or keyword.
- Acronyms in capitals (AI, SEO, API, AEO), brand and product names in their own casing, ordinary English casing elsewhere.
- Active voice. Specific, not vague.

OUTPUT JSON SCHEMA:
\`\`\`json
{ "metaDescription": "..." }
\`\`\`

STRICT RULES:
- Exactly one key, \`metaDescription\`. No \`assessment\`, \`summary\` or other field.
- The reply starts with "{" and ends with "}", without fences or preamble.`;

/**
 * The numbers stand in the tasks, the strict rules and the example, which itself has 3 bullets and
 * 2 question pairs. Change them together, or the model gets conflicting instructions. The request
 * for the components repeats them as well.
 */
export const FINALIZE_COMPONENTS_SYSTEM_PROMPT = `You are extracting two structural components from a blog post: a three-bullet "what you'll learn" summary and 2 or 3 FAQ pairs. Return JSON only: one object with exactly two list keys. The call runs in JSON mode.

Tasks:
1. BULLET SUMMARY: EXACTLY 3 bullets with the article's key takeaways. Each is one clear sentence of about 12 to 25 words, concrete rather than a teaser, and useful on its own.
2. FAQs: EXACTLY 2 or 3 question/answer pairs. The questions are phrased as natural search queries ending with "?". The answers are 2 or 3 sentences that stand alone as a search snippet, with no reference to other parts of the article.

OUTPUT JSON SCHEMA (exact key names):
\`\`\`json
{
  "bulletSummary": ["...", "...", "..."],
  "faqs": [{ "question": "...?", "answer": "..." }]
}
\`\`\`

STRICT RULES:
- Exactly the two keys: \`bulletSummary\` is a list of 3 texts, \`faqs\` a list of 2 or 3 objects with the text fields \`question\` and \`answer\`.
- No prose and no summary of the article. No \`title\`, \`summary\`, \`html\`, \`content\` or other key. No fences.
- The reply starts with "{" and ends with "}".

EXAMPLE — given a blog post about keeping sourdough starter alive, the correct reply is:
{"bulletSummary":["A starter kept in the fridge needs flour and water only once a week to stay alive.","Grey liquid on top means the starter is hungry, not spoiled, and can be stirred back in.","Two feedings at room temperature bring a neglected starter back to full strength within a day."],"faqs":[{"question":"How often should I feed a sourdough starter?","answer":"Feed it once a day at room temperature, or once a week in the fridge. Use equal weights of starter, flour and water."},{"question":"Can a sourdough starter go bad?","answer":"Yes, but rarely. Pink or orange streaks mean that it has to be thrown away, while a sour smell and grey liquid are harmless."}]}`;

/**
 * The body is the cleaned draft, not the stored one, so labels and blocks of an earlier run do not
 * steer the description. The order to answer is given once more after the article, which may be
 * long, so that it is the last thing the model reads.
 */
export function composeMetaRequest(piece: WritingPiece, body: string): string {
  return [
    writingTypeLine(piece),
    ...when(piece.title, `Article title: ${piece.title}`),
    ...when(piece.targetKeyword, `Primary keyword: ${piece.targetKeyword}`),
    ...when(piece.brief.angleNotes, `Angle: ${piece.brief.angleNotes}`),
    'ARTICLE BODY:',
    body,
    'Return JSON with the meta description now.',
  ].join('\n');
}

/**
 * Leaves out the angle, which only the meta description is asked to reflect. The body stands last,
 * with the task in the line above it.
 */
export function composeComponentsRequest(piece: WritingPiece, body: string): string {
  // Each optional line is spread in as a list, so a missing title or keyword can drop out without
  // leaving an empty line.
  return [
    writingTypeLine(piece),
    ...when(piece.title, `Title: ${piece.title}`),
    ...when(piece.targetKeyword, `Primary keyword: ${piece.targetKeyword}`),
    'BODY (extract 3 bullet takeaways + 2-3 FAQs that match this content):',
    body,
  ].join('\n');
}
