/*
 * Builds the text with which a model is asked for an ikigai: the instructions, the entries to
 * keep, the numbered material and the shape of the answer. The codes K, T and N are given by
 * place, starting from 1, so the lists must be the same ones, in the same order, against which the
 * answer is read later. Parts that are empty fall away before the rest is joined.
 */
import { IKIGAI_CIRCLES, type IkigaiCircle } from '#shared/profile/ikigai.js';
import { cutText } from '#shared/texts/cut-text.js';
import type { IkigaiMaterial } from './gather-material.js';
import { IKIGAI_REGIONS, type ItemsByRegion, isKept } from './ikigai-regions.js';

/**
 * Applies to timeline observations alone; keystones and notebook excerpts go in at the length they
 * come with.
 */
const MAX_OBSERVATION_LENGTH = 220;

/**
 * Typed by circle, so a circle added to the shared type does not compile until it has a meaning
 * here.
 */
const KEY_MEANINGS: Record<IkigaiCircle, string> = {
  love: 'what they love — what gives them energy and joy',
  strengths: "what they're good at — real skills and strengths, not aspirations",
  world: 'what the world needs from them — where they matter to others',
  paid: 'what they can be (or are) paid for — marketable value',
};

export const IKIGAI_SYSTEM_PROMPT =
  'You are a thoughtful synthesist who helps a person see their own ikigai, their reason for being. You draw only from what has actually been learned about them and never invent. You reply with a single fenced block labelled json and nothing after it.';

const GROUND_RULES = `Ground rules:
- Every entry must be supported by the material and cite it with 1 to 4 reference codes (for example K3, T7, N2). A circle that the material does not support well gets fewer entries, never invented ones.
- Entries are short noun phrases of 3 to 8 words, specific to this person, never generic filler.
- 3 to 6 entries per circle, 1 to 3 per intersection.
- The center is one or two sentences in the second person, warm and precise: a sentence the person could keep.
- Close with a reflection of 2 to 3 sentences about what stood out to you while reading the material.`;

/**
 * The eight region keys are the names that `ItemsByRegion` uses; a region renamed there has to be
 * renamed here as well.
 */
const OUTPUT_FORMAT = `Reply with exactly one fenced json block of this shape:
{"love": [{"text": "...", "evidence": ["K1"]}], "strengths": [...], "world": [...], "paid": [...], "passion": [...], "mission": [...], "profession": [...], "vocation": [...], "center": {"statement": "...", "evidence": ["K2", "T4"]}, "reflection": "..."}`;

/**
 * `stored` is null for a first drawing, which leaves out the part about kept entries. `modelName`
 * appears only in the closing thanks.
 */
export function buildIkigaiPrompt(
  { keystones, timeline, notebook }: IkigaiMaterial,
  stored: ItemsByRegion | null,
  modelName: string,
): string {
  // The introduction speaks of notebooks only when there are excerpts, to match the block below,
  // which is then left out too. Keystones and timeline are announced either way and show "(none
  // yet)" when empty.
  const notes =
    notebook.length > 0
      ? ', and excerpts from their own notebooks, which are a person thinking and not verified fact'
      : '';
  return [
    `Thank you for taking this on with care. Below is what has been learned about one person: their approved keystone memories, facts that they verified themselves; observations from their identity timeline${notes}. Please synthesize their ikigai from it.`,
    [
      'The four circles:',
      ...IKIGAI_CIRCLES.map((circle) => `- ${circle}: ${KEY_MEANINGS[circle]}`),
      'The intersections: passion (love ∩ strengths), mission (love ∩ world), profession (strengths ∩ paid), vocation (world ∩ paid). The center is where all four meet.',
    ].join('\n'),
    GROUND_RULES,
    stored ? describeKept(stored) : '',
    block(
      'KEYSTONES (user-approved facts):',
      keystones.map(({ category, content }, place) => `K${place + 1}. [${category}] ${content}`),
    ),
    block(
      'IDENTITY TIMELINE (AI observations, newest first):',
      timeline.map(({ type, genus, content }, place) => {
        // An observation without a genus shows its type alone, with no dangling separator.
        const kind = genus ? `${type} · ${genus}` : type;
        // Line breaks are folded into spaces so that each observation stays on the line of its
        // code. This happens before the cut, so runs of blanks do not use up the 220 characters.
        return `T${place + 1}. [${kind}] ${cutText(content.replace(/\s+/g, ' '), MAX_OBSERVATION_LENGTH)}`;
      }),
    ),
    notebook.length > 0 &&
      block(
        "NOTEBOOK EXCERPTS (the person's own notes, most relevant first):",
        notebook.map(
          ({ label, excerpt }, place) => `N${place + 1}. [${label.replace(/\s+/g, ' ')}] ${excerpt}`,
        ),
      ),
    OUTPUT_FORMAT,
    `Thank you, ${modelName} — this matters to someone.`,
  ]
    .filter(Boolean)
    .join('\n\n');
}

/**
 * Asking for the entries verbatim lets the later merge recognise them: it compares texts without
 * case and outer blanks, and a reworded entry would stand beside the kept one as a near copy.
 */
function describeKept(stored: ItemsByRegion): string {
  // A region with nothing kept gives an empty list, which `flatMap` drops, so no bare heading is
  // shown.
  const lines = IKIGAI_REGIONS.flatMap((region) => {
    const texts = stored[region].filter(isKept).map(({ text }) => `"${text}"`);
    return texts.length > 0 ? [`  ${region}: ${texts.join(', ')}`] : [];
  });
  // Without this, the sentence about kept entries would stand there with none following it.
  if (lines.length === 0) return '';
  return [
    'The person has chosen to keep these entries from a previous ikigai — include each verbatim in its listed key, and build coherently around them:',
    ...lines,
  ].join('\n');
}

/**
 * An empty block says so outright, which tells the model that nothing is known rather than leaving
 * a bare heading.
 */
function block(heading: string, lines: string[]): string {
  return [heading, ...(lines.length > 0 ? lines : ['(none yet)'])].join('\n');
}
