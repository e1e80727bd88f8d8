/*
 * Holds all that the refining model is told: the system prompt with the editing rules, the user
 * prompt with the piece and its material, and the schema of the answer. The shape of the answer is
 * given twice, as a schema and as a line of the system prompt, so a change to one needs the same
 * change in the other. The user prompt is a flat list of lines in which sections without content
 * leave no heading behind.
 */
import type { ToneProfile, WritingPiece, WritingType } from '#shared/writing/writing.js';
import type { AutoCheckScorecard } from '#shared/writing/writing-steps.js';
import { formatAutoChecksForPrompt } from '../checks/auto-checks.js';
import { SOURCES_RULE } from '../drafting/system-prompts.js';
import { formatQuotationsList, formatSources, formatToneProfile } from '../prompt-blocks/prompt-blocks.js';
import { when, writingTypeLine } from '../prompt-blocks/prompt-lines.js';

/**
 * The bracket stays open on purpose: `describeQuotations` closes it, with or without a word on
 * speakers.
 */
const VERBATIM =
  'VERBATIM QUOTATIONS (the canonical text of every direct quote in the draft — do NOT rewrite, tighten, or paraphrase these. They MUST appear verbatim in the revised draft';

/**
 * These lines end the prompt, after the draft. They insist on `revisedDraft` because a blank one
 * makes `readRefinement` fall back on the present draft.
 */
const FINAL_REQUIREMENTS = [
  'FINAL REQUIREMENTS — read carefully:',
  '1. The `revisedDraft` field is MANDATORY in every response. It must always be present.',
  '2. With suggestions, `revisedDraft` is the full current draft with every suggestion applied, keeping headers, paragraph structure and inline source links. Do not skip it to save tokens.',
  '3. With no suggestions, `revisedDraft` echoes the current draft verbatim: the user commits it with Apply Revision either way.',
  '4. NEVER return `revisedDraft` as an empty string, null, or missing. That breaks the Apply Revision flow downstream.',
  '',
  'Return the JSON response now.',
];

const text = (description: string) => ({ type: 'string', description });

/**
 * `readRefinement` reads the three top-level names, and takes `original`, `suggested` and `reason`
 * from each suggestion; renaming one here alone would lose its content. For a local model that
 * sends no draft, `original` is searched for in the text, hence the demand for the exact passage.
 */
export const REFINER_SCHEMA = {
  type: 'object',
  properties: {
    assessment: text(
      'A substantive quality summary of the current draft in two to three sentences, specific to its strengths and weaknesses',
    ),
    suggestions: {
      type: 'array',
      description: 'Concrete edits; empty when no edit is needed',
      items: {
        type: 'object',
        properties: {
          type: {
            type: 'string',
            enum: ['fact_check', 'tone', 'llm_ism', 'structural', 'knowledge_alignment'],
            description: 'What kind of edit it is',
          },
          severity: {
            type: 'string',
            enum: ['high', 'medium', 'low'],
            description:
              'high: changes meaning or breaks structure; medium: a noticeable improvement; low: polish',
          },
          original: text('The exact text of the current draft that the edit replaces'),
          suggested: text('What replaces it'),
          reason: text('Why this improves the draft'),
        },
        required: ['type', 'severity', 'original', 'suggested', 'reason'],
        additionalProperties: false,
      },
    },
    revisedDraft: text(
      'The complete revised draft with all suggestions applied: same headers, paragraph structure and inline source links. The current draft verbatim when there are no suggestions. Never empty, never a placeholder',
    ),
  },
  required: ['assessment', 'suggestions', 'revisedDraft'],
  additionalProperties: false,
};

export function refinerSystemPrompt(writingType: WritingType): string {
  // Any type other than `press_release` is called a blog post and goes without the rule about the
  // ending.
  const isRelease = writingType === 'press_release';
  return `You are a demanding but kind editor. You read the draft of a ${isRelease ? 'press release' : 'blog post'}, name what keeps it from being excellent, and hand back the draft with your edits made.

How to edit:
- The editor's notes come first, then failing checks, then warnings, then what you notice yourself.
- Every suggestion names the exact passage, gives its replacement and says why. No vague advice. Leave alone what is good.
- The draft stays in the author's voice, or in that of the tone profile where there is one. Cut stock phrases, repetition and empty emphasis.
- Check claims against the sources. Where they contradict the draft, correct it; add no claim that stands in neither.
${SOURCES_RULE}
- Keep headings, paragraph structure, inline links, images and code as they are, unless an edit is about them.
- Quotes are what people have said. Never reword what stands in quotation marks, and never invent a quote.
- Every change of \`revisedDraft\` is one of your suggestions. Change nothing else.${
    isRelease
      ? `
- The release ends with its closing line. Never write a paragraph about the organization, a Media Contact block or a "###" end mark: they are added later.`
      : ''
  }

Answer with one JSON object and nothing else:
{"assessment": "...", "suggestions": [{"type": "fact_check|tone|llm_ism|structural|knowledge_alignment", "severity": "high|medium|low", "original": "...", "suggested": "...", "reason": "..."}], "revisedDraft": "..."}
\`revisedDraft\` is always there and always holds the complete draft.`;
}

export function assembleRefinerPrompt(
  piece: WritingPiece,
  toneProfile: ToneProfile | null,
  editorNotes: string,
  autoChecks: AutoCheckScorecard,
): string {
  // Trimmed first, so that notes of nothing but spaces do not leave a top-priority heading with
  // nothing under it.
  const notes = editorNotes.trim();
  // Order matters to the reader of the prompt: voice, sources and check results come first, then
  // the editor's notes, and the draft stands last before the final requirements. The quotations
  // are listed for press releases only; in other pieces just the system prompt guards the quotes.
  return [
    writingTypeLine(piece),
    ...when(piece.title, `Title: ${piece.title}`),
    ...section('TONE PROFILE (the draft should match this voice):', formatToneProfile(toneProfile?.profile)),
    ...section('KNOWLEDGE SOURCES (use to check knowledge_alignment):', formatSources(piece.sources)),
    ...section(
      'AUTO-CHECK RESULTS (computed on the draft before this refinement; produce suggestions that address failing/warning checks first):',
      formatAutoChecksForPrompt(autoChecks),
    ),
    ...section(
      '>>> EDITOR NOTES (top priority — apply these specifically in addition to general improvements):',
      notes,
    ),
    ...(piece.writingType === 'press_release' ? describeQuotations(piece) : []),
    ...section('CURRENT DRAFT:', piece.draft),
    '',
    ...FINAL_REQUIREMENTS,
  ].join('\n');
}

function describeQuotations({ quotationsList, quotations }: WritingPiece): string[] {
  // Rows win over the free text, which is used only when there are no rows. The heading ends in
  // "revised draft. Attribute each per its speaker shown):" for rows and in "revised draft):" for
  // free text, which names no speakers separately.
  return quotationsList.length > 0
    ? section(`${VERBATIM}. Attribute each per its speaker shown):`, formatQuotationsList(quotationsList))
    : section(`${VERBATIM}):`, quotations?.trim());
}

/** Nothing for a heading with nothing below it. */
function section(heading: string, content: string | undefined): string[] {
  // The empty string puts a blank line above the heading. The arguments are worked out before
  // `when` looks at the condition, so `content ?? ''` has to cope with a missing text.
  return when(content, '', heading, content ?? '');
}
