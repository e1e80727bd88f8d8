/*
 * Builds the texts that ask a model for broad seed phrases: a system prompt with the rules, a
 * first request, and a follow-up for a list that came out too short. Both requests open with the
 * same description of the piece. The forbidden words and the full brand rule stand only in the
 * system prompt, so the follow-up leans on that prompt for them. Nothing here calls a model or
 * checks an answer.
 */
import type { WritingPiece } from '#shared/writing/writing.js';
import { when, writingTypeLine } from '../prompt-blocks/prompt-lines.js';

export type SeedWishes = {
  /**
   * A whole number of at least 1. The prompts repeat it in several places, and the singular
   * wording applies to 1 alone.
   */
  seedCount: number;
  /**
   * Goes into the two requests and not into the system prompt.
   */
  narrowSearch: string;
  /**
   * Picks the brand rule and the matching question in the checklist. It does not switch off
   * forbiddenNouns, which are listed whenever there are any, so a caller that allows brands should
   * pass none, or the prompt contradicts itself.
   */
  filterBrandNames: boolean;
  forbiddenNouns: string[];
};

const RULER = '═'.repeat(60);

const BRAND_RULES = {
  forbid:
    '- Brands: NO brand names, product names, company names or proper nouns from the brief. Name the category that the product belongs to, and never compare by name.',
  allow:
    '- Brands: brand-named queries are allowed where the brand has real search volume, mixed with category seeds. Prefer established brands that the user mentions, and avoid new or niche ones.',
};

export function composeSeedSystemPrompt({ seedCount, filterBrandNames, forbiddenNouns }: SeedWishes): string {
  const phrases = seedCount === 1 ? 'seed phrase' : 'seed phrases';
  const entries = seedCount === 1 ? 'entry' : 'entries';
  const strings = seedCount === 1 ? 'string' : 'strings';
  // A sample of the wanted array with at most three entries. A count of 2 shows "seed 1" and "seed
  // 2"; a count of 5 shows three seeds, and the template adds an ellipsis for the rest.
  const shape = Array.from({ length: Math.min(seedCount, 3) }, (_, index) => `"seed ${index + 1}"`);
  // The worked examples hold five or three good seeds whatever the count is, which is why the
  // prompt says that they do not show the count. The forbidden words follow the sample array
  // directly, because their block brings its own line breaks.
  return `You are an SEO keyword research specialist who extracts broad-net seed phrases for keyword expansion. The seeds go to Semrush's phrase_related report. A separate ranking pass narrows the candidates later, so your task is breadth, not precision.

Cast a wide net and tighten later. Seeds that describe exactly this article return nothing, because nobody searches with that specificity.

═══ COUNT REQUIREMENT — READ FIRST ═══
The user asked for exactly ${seedCount} ${phrases}. The list must hold ${seedCount} ${entries}, no fewer and no more. Count before you return it. The examples below show shape, breadth and word count, not the count.

═══ THE SWEET SPOT (memorize this rule) ═══
Two to three general topical words are most likely to return healthy results. Narrower returns nothing, broader is too vague.

Rules:
- Count: exactly ${seedCount} ${phrases}.
- Shape: two or three words; four only for a coherent category.
- At most two distinct topical concepts per seed.
- Umbrella or audience-shaped queries that someone would type before knowing the product or the article.
- Varied breadth: best one very broad umbrella, one audience-level and one functional-angle query, not three near-identical seeds.
- Search-engine-shaped phrasing: no poetic wording, no jargon, no long-tail compounds.
${filterBrandNames ? BRAND_RULES.forbid : BRAND_RULES.allow}
- Never the writing type itself ("blog", "press release") as a seed.

CONCRETE EXAMPLES WITH WORD AND CONCEPT COUNTS:
Brief: a blog about Kestrelbay, a local-first AI memory tool.
  Good: "ai memory" (2 words, 1 concept), "note taking app" (3 words, 1 concept), "knowledge management" (2 words, 1 concept), "personal ai assistant" (3 words, 1 concept), "second brain" (2 words, 1 concept)
  Bad: "kestrelbay review" (brand name), "kestrelbay vs notebooks" (brand name), "local first ai memory tool" (5 words, 3 concepts), "private offline ai knowledge" (4 words, 3 concepts), "ai memory for desktop writers" (5 words, 3 concepts)
Brief: how to franchise a coffee shop.
  Good: "coffee franchise", "franchise business", "opening a cafe"
  Bad: "bluebird coffee franchise" (brand name), "how to franchise a small coffee shop" (7 words)
Brief: interior designers who use generative AI.
  Good: "ai interior design", "interior design software", "room design ideas"
  Bad: "roomwizard ai" (brand name), "generative ai workflow for interior designers" (6 words)

CHECKLIST — for each seed before outputting, verify:
- Two to four words? Five or more is too narrow.
- One or two concepts?
- ${filterBrandNames ? 'No forbidden word?' : 'If it names a brand: does that brand have real search volume?'}
- Would a real person type it into a search engine?
- Last: does the list hold exactly ${seedCount} ${entries}?

Output a single JSON list of exactly ${seedCount} ${strings}, no preamble, no fences:
[${shape.join(', ')}${seedCount > 3 ? ', …' : ''}]${describeForbidden(forbiddenNouns)}`;
}

export function composeSeedRequest(piece: WritingPiece, wishes: SeedWishes): string {
  const { seedCount } = wishes;
  const phrases = seedCount === 1 ? 'seed phrase' : 'seed phrases';
  return [
    ...describeBrief(piece, wishes),
    `Return the JSON list of exactly ${seedCount} ${phrases} now. Verify first that its length equals ${seedCount}.`,
  ].join('\n');
}

/**
 * Call it only while seeds holds fewer phrases than seedCount, since the difference is written
 * into the request as it is. With 5 wanted and 3 present it lists the three and asks for 2 more.
 */
export function composeTopUpRequest(piece: WritingPiece, wishes: SeedWishes, seeds: string[]): string {
  const { seedCount, filterBrandNames } = wishes;
  const missing = seedCount - seeds.length;
  const phrases = missing === 1 ? 'seed phrase' : 'seed phrases';
  // A short reminder of the brand rule, which has to agree with the one that the system prompt
  // gives for the same wishes.
  const brandRule = filterBrandNames ? 'no brand names' : 'brand names allowed if real volume';
  return [
    ...describeBrief(piece, wishes),
    `You produced these ${seeds.length} seed phrases in an earlier turn:`,
    ...seeds.map((seed) => `  • "${seed}"`),
    `The user asked for ${seedCount} in all. Write exactly ${missing} additional ${phrases} that do not repeat the list, under the same rules: the two-to-three-word sweet spot, broad-net categories, ${brandRule}.`,
    `Return a JSON list of exactly ${missing} new ${phrases}, no preamble, no fences.`,
  ].join('\n');
}

/**
 * Gives the lines that both requests begin with. The angle notes stand on a line below their
 * label, as they may run over several lines themselves.
 */
function describeBrief(piece: WritingPiece, { narrowSearch }: SeedWishes): string[] {
  const { title, brief } = piece;
  return [
    writingTypeLine(piece),
    ...when(title, `Working title: ${title}`),
    ...when(brief.angleNotes, 'Angle / framing notes:', brief.angleNotes),
    ...when(brief.audience, `Audience: ${brief.audience}`),
    ...when(narrowSearch, `Editor's narrow-search direction (top priority): ${narrowSearch}`),
  ];
}

function describeForbidden(forbiddenNouns: string[]): string {
  // Without forbidden words the prompt ends right after the sample array, with no heading over an
  // empty list.
  if (forbiddenNouns.length === 0) return '';
  return `

${RULER}
FORBIDDEN WORDS — DO NOT include any of these in any seed:
${forbiddenNouns.map((noun) => `  • ${noun}`).join('\n')}
${RULER}
These proper nouns come from the brief. A seed that contains one returns zero results, because keyword databases do not index brand names. Use the broader category instead. Output that contains them will be rejected by the post-processing filter.
`;
}
