/*
 * Turns a list of fact-check fixes into a prompt and the model's answer into a corrected draft.
 * The fixes are numbered from 1 in the prompt, and each replacement names its number, by which the
 * answer is matched to the list again. The same list in the same order must therefore go to both
 * functions. Nothing is stored here: the caller gets the new text and the claims that were not
 * corrected.
 */
import { isRecord, type JsonRecord, listOf, textOf } from '#shared/values/unknown-values.js';
import type { FactCheckFix } from '#shared/writing/fact-check-fixes.js';
import type { WritingPiece } from '#shared/writing/writing.js';
import { replaceOnce } from '../draft-text/replace-once.js';
import { describePiece, objectOf } from './lane-prompts.js';

const TEXT = { type: 'string' };

/** Passages and what replaces them. A model that writes the whole text again changes more than it is asked to. */
export const FIX_SCHEMA = objectOf({
  replacements: {
    type: 'array',
    items: objectOf({ fix: { type: 'integer' }, find: TEXT, replace: TEXT }),
  },
});

const FIX_SYSTEM = `You apply targeted, minimal fact-check fixes to a draft that has already been drafted and refined. A small number of claims must be corrected from the supplied fix list.

Hard rules:
- Apply ONLY the listed fixes. Improve nothing else.
- The rest of the draft stays exactly as it is: headings, paragraph structure, tone, other claims, inline links, HTML or markdown formatting.
- For each fix, find the exact phrase and replace it with the suggested correction, or a close paraphrase that fits the sentence. Adapt minimally.
- When a fix cannot be made without restructuring, prefer removing the problematic claim to rewriting the section.
- Add no new facts, claims or numbers beyond the fixes.
- Keep the conventions of the writing type (a press release's dateline, blog headings, an FAQ section).
- Output ONLY valid JSON matching the schema.

Output schema:
\`\`\`json
{
  "replacements": [
    {
      "fix": 1,
      "find": "a passage copied from the draft character by character, long enough to stand there only once",
      "replace": "the same passage with the fix made"
    }
  ]
}
\`\`\``;

/**
 * Shows the draft as it was when the request began. The answer may be applied to a newer text,
 * which works because passages are found by their words and not by position.
 */
export function assembleFactCheckFixPrompt(piece: WritingPiece, fixes: FactCheckFix[]) {
  const user = [
    ...describePiece(piece),
    '',
    '--- BEGIN CURRENT DRAFT ---',
    piece.draft || '(empty)',
    '--- END CURRENT DRAFT ---',
    '',
    'Apply ONLY these fixes:',
    '',
    fixes.map(describeFix).join('\n\n'),
    '',
    'Return the JSON now with the replacements. Everything else stays verbatim.',
  ];
  return { system: FIX_SYSTEM, user: user.join('\n') };
}

/** The corrected draft, and the claims that are as they were. Models also answer with the whole draft. */
export function applyAnswer(
  answer: JsonRecord,
  draft: string,
  fixes: FactCheckFix[],
): { draft: string; missedClaims: string[] } {
  const claimsOf = (missed: FactCheckFix[]) => missed.map(({ claim }) => textOf(claim));
  const revisedDraft = textOf(answer.revisedDraft);
  // A whole draft takes precedence over replacements. It names no fix numbers, so what was missed
  // has to be judged by the text.
  if (revisedDraft.trim()) {
    // A claim counts as missed when it stood in the draft and still does. For the claim "offline"
    // with the fix "mostly offline" this would be wrong even after a good correction, so fixes
    // that contain their claim are never counted as missed.
    const isMissed = ({ claim, suggestedFix }: FactCheckFix) =>
      !suggestedFix.includes(claim) && draft.includes(claim) && revisedDraft.includes(claim);
    return { draft: revisedDraft, missedClaims: claimsOf(fixes.filter(isMissed)) };
  }
  const applied = new Set<unknown>();
  let text = draft;
  for (const { fix, find, replace } of listOf(answer.replacements).filter(isRecord)) {
    // Each passage is sought in the text as the replacements before it have left it. One that
    // cannot be placed is skipped, and its fix stays missed unless another replacement carries the
    // same number.
    const corrected = replaceOnce(text, find, replace);
    if (corrected === null) continue;
    text = corrected;
    // Models may give the number as a text; "1" and 1 must be the same entry in the set.
    applied.add(Number(fix));
  }
  // The index starts at 0 and the prompt's numbers at 1: with two fixes and only number 1 applied,
  // the second claim is returned.
  return { draft: text, missedClaims: claimsOf(fixes.filter((_fix, index) => !applied.has(index + 1))) };
}

function describeFix({ lane, claim, status, evidence, suggestedFix }: FactCheckFix, index: number): string {
  return [
    `${index + 1}. Problematic claim: "${claim}"`,
    `   Lane: ${lane}`,
    `   Status: ${status}`,
    `   Evidence: ${evidence}`,
    `   Suggested fix: ${suggestedFix}`,
  ].join('\n');
}
