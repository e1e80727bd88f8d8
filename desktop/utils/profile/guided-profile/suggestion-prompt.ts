/*
 * Writes the two texts of a suggestion request: the task, with the format rules and the user's
 * other answers, and the prompt, with the question and what is known of the user. Both are built
 * as lists of lines into which optional parts are spread together with the blank line before them,
 * so a missing part leaves neither a gap nor a heading.
 */
import type { SuggestionRequest } from '#shared/profile/guided-profile.js';

const RULES = `You fill in SHORT profile form fields based on a user's memories.
CRITICAL RULES:
- NO markdown formatting (no headers, no bold, no bullets, no ---)
- NO preamble or commentary (no "Looking at your memories..." or "Here's what I found")
- NO questions back to the user
- JUST the raw answer text, nothing else`;

const NOTHING_KNOWN =
  'No memories or extra context available. Write a brief placeholder the user can customize.';

export function writeSuggestionTask(request: SuggestionRequest & { listMax: number }): string {
  const { questionId, inputType, listMax, maxLength, hint, currentAnswers = {} } = request;
  const form =
    inputType === 'list'
      ? [
          `Return ONLY a JSON array of ${listMax} short strings (each under 60 chars).`,
          'Example: ["TypeScript", "SQLite", "WebGL"]',
        ]
      : [
          `Target length: ~${maxLength || 200} characters (${hint || '1-3 sentences'}).`,
          'Write plain text — concise, specific, no fluff.',
        ];
  // The answer to the question at hand is left out, as are blank ones: for "values", the answers
  // name "Ana" and tools " " give the one line "name: Ana".
  const others = Object.entries(currentAnswers)
    .filter(([id, text]) => id !== questionId && text.trim())
    .map(([id, text]) => `${id}: ${text}`);
  return [
    RULES,
    '',
    ...form,
    ...(others.length > 0 ? ['', 'Other profile answers for context:', ...others] : []),
  ].join('\n');
}

export function writeSuggestionPrompt(known: {
  question: string;
  memories: string[];
  extraContext: string;
}): string {
  const { question, memories, extraContext } = known;
  return [
    `Profile field: "${question}"`,
    ...(memories.length > 0 ? ['', 'User memories (relevance-filtered):', memories.join('\n---\n')] : []),
    ...(extraContext ? ['', extraContext] : []),
    ...(memories.length === 0 && !extraContext ? ['', NOTHING_KNOWN] : []),
  ].join('\n');
}
