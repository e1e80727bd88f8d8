import { isRecord, type JsonRecord, listOf, textOf } from '#shared/values/unknown-values.js';
import type { WritingPiece } from '#shared/writing/writing.js';
import type { FactCheckFinding, FactCheckOutput } from '#shared/writing/writing-steps.js';
import { replaceOnce } from '../draft-text/replace-once.js';
import { describePiece, objectOf } from './lane-prompts.js';

export type FactCheckFix = FactCheckFinding & { lane: 'source' | 'web'; suggestedFix: string };

const HARD_FLAGS = ['source-contradicted', 'web-contradicted'];
const SOFT_FLAGS = ['source-silent', 'web-inconclusive'];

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

export function collectFixes(
  { scopeClaims, statClaims }: FactCheckOutput['findings'],
  includeSoftFlags: boolean,
): FactCheckFix[] {
  const statuses = includeSoftFlags ? [...HARD_FLAGS, ...SOFT_FLAGS] : HARD_FLAGS;
  const collect = (lane: FactCheckFix['lane'], findings: FactCheckFinding[]) =>
    listOf(findings)
      .filter(isRecord)
      .flatMap((finding) => {
        const suggestedFix = textOf(finding.suggestedFix);
        return suggestedFix && statuses.includes(textOf(finding.status))
          ? [{ ...(finding as FactCheckFinding), suggestedFix, lane }]
          : [];
      });
  return [...collect('source', scopeClaims), ...collect('web', statClaims)];
}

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

/** The corrected draft, and how many of the fixes are in it. Models also answer with the whole draft. */
export function applyAnswer(
  answer: JsonRecord,
  draft: string,
  fixCount: number,
): { draft: string; fixesApplied: number } {
  const revisedDraft = textOf(answer.revisedDraft);
  if (revisedDraft.trim()) return { draft: revisedDraft, fixesApplied: fixCount };
  const applied = new Set<unknown>();
  let text = draft;
  for (const { fix, find, replace } of listOf(answer.replacements).filter(isRecord)) {
    const corrected = replaceOnce(text, find, replace);
    if (corrected === null) continue;
    text = corrected;
    applied.add(fix);
  }
  return { draft: text, fixesApplied: Math.min(applied.size, fixCount) };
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
