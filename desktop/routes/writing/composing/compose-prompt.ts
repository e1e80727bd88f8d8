/*
 * Builds the two prompts for merging several drafts into one: a system prompt with the lasting
 * rules and a user prompt with the material. The user prompt is a list of lines joined at the end,
 * in which optional blocks appear only if the piece has something for them. Blog posts and press
 * releases share the frame but differ in headings, keywords, dates and quotations. Drafts are
 * named by letter, and the same index gives the letter in the headings and in the closing
 * instruction.
 */
import type { PressProfile, ToneProfile, WritingPiece, WritingType } from '#shared/writing/writing.js';
import type { DonorDraft } from '#shared/writing/writing-requests.js';
import { describeEmbargo, describeReleaseDate } from '../drafting/release-dates.js';
import { QUOTE_PLACEHOLDER } from '../drafting/source-rules.js';
import { BLOG_FORM, RELEASE_FORM, SOURCES_RULE } from '../drafting/system-prompts.js';
import {
  formatPressProfile,
  formatQuotationsList,
  formatSources,
  formatToneProfile,
} from '../prompt-blocks/prompt-blocks.js';
import { when, writingTypeLine } from '../prompt-blocks/prompt-lines.js';

/**
 * Sets the headings of the drafts apart from the Markdown inside them, so the end of one draft and
 * the start of the next stay visible.
 */
const BAR = '═'.repeat(8);

const NO_GUIDANCE =
  '(No specific guidance provided. Use the base draft as your structural anchor and lift the strongest distinctive elements of each donor into the synthesis: the most memorable lines, the sharpest framings, the best opening or closing. When in doubt, default to the base.)';

/**
 * The Record type demands a heading for each writing type, so adding a type will not compile until
 * it has one here.
 */
const SOURCE_HEADINGS: Record<WritingType, string> = {
  press_release:
    'SOURCE MATERIAL (use as factual basis for the announcement + attributed quotes; do NOT inline-link URLs — outlets strip them):',
  blog: 'KNOWLEDGE SOURCES (engage with these as background research; same inline-citation rules as a normal draft):',
};

/**
 * Goes into the prompt for blog posts alone. The heading for press releases forbids inline links,
 * and the two would contradict each other.
 */
const CITATION_STYLE =
  'CITATION STYLE: inline contextual links at the place where each source is engaged, at least one for every source with a `url:` line whose ideas are used. No footnote markers and no Sources section.';

/**
 * Holds what does not depend on the piece apart from its type. Its fallback order matters where
 * drafts disagree: the sources come first, then the base draft.
 */
export function composeDraftSystemPrompt(writingType: WritingType): string {
  const isRelease = writingType === 'press_release';
  return `You are an experienced editor. You are given several drafts of one ${isRelease ? 'press release' : 'blog post'}, and you answer with a single text that is better than each of them. It reads as if one person had written it in one go.

${isRelease ? RELEASE_FORM : BLOG_FORM}

Rules:
- The base draft gives the order of the sections. From the others take what they do better: a fact, an example, a line.
- Say each thing once. Where the drafts contradict each other, follow the sources, else the base draft.
- Add no claim that stands in none of the drafts or sources.
${SOURCES_RULE}

Answer with the body of the text only.`;
}

/** Letters name the drafts: "A" is the first one. */
export function letterOf(index: number): string {
  // Index 0 gives "A" and 3 gives "D". The result is a letter for indexes 0 to 25 only.
  return String.fromCharCode('A'.charCodeAt(0) + index);
}

/**
 * The piece must have a brief, whose fields are read directly, and baseDraftIndex must be a valid
 * position in donorDrafts, since it both marks the base draft and names it in the last line.
 */
export function assembleComposePrompt(
  piece: WritingPiece,
  toneProfile: ToneProfile | null,
  donorDrafts: DonorDraft[],
  guidance: string,
  baseDraftIndex: number,
  pressProfile: PressProfile | null,
): string {
  const { brief, sources } = piece;
  const isRelease = piece.writingType === 'press_release';
  const sourcesBlock = formatSources(sources);
  // The first argument of when() decides whether its lines appear, but the others are evaluated in
  // any case. That is why the tone profile is read with "?." although the condition already asks
  // for it.
  return [
    "You are synthesizing a new piece from the donor drafts below, following the user's guidance.",
    '',
    writingTypeLine(piece),
    ...when(brief.angleNotes, `Original brief / angle: ${brief.angleNotes}`),
    ...(isRelease ? [] : describeKeywords(piece)),
    ...when(brief.audience, `Audience: ${brief.audience}`),
    ...when(brief.targetLength, `Target length: ~${brief.targetLength} words`),
    ...(isRelease ? describeRelease(piece, pressProfile) : []),
    '',
    ...when(
      toneProfile,
      '---',
      'TONE PROFILE (write in this voice — applies to the SYNTHESIZED draft, not preserved from donors):',
      formatToneProfile(toneProfile?.profile),
      '',
    ),
    ...when(
      sourcesBlock,
      '---',
      SOURCE_HEADINGS[isRelease ? 'press_release' : 'blog'],
      sourcesBlock,
      when(!isRelease, '', CITATION_STYLE),
      '',
    ),
    '---',
    `DONOR DRAFTS (${donorDrafts.length} total — read all before composing):`,
    '',
    ...donorDrafts.flatMap(({ title, content }, index) => {
      // The role is written into the heading of the draft itself, so the model meets it where it
      // reads the text as well as in the last instruction.
      const role = index === baseDraftIndex ? ' — **BASE DRAFT** (structural skeleton)' : '';
      return [`${BAR} DRAFT ${letterOf(index)}${role} ${BAR}`, `Title: ${title}`, '', content, ''];
    }),
    `${BAR} END DONOR DRAFTS ${BAR}`,
    '',
    '---',
    'USER GUIDANCE (how to synthesize):',
    guidance || NO_GUIDANCE,
    '',
    '---',
    `Compose the synthesized draft now. One coherent voice. Use Draft ${letterOf(baseDraftIndex)} as the structural skeleton. Follow the guidance. Output only the draft body — no preamble, no synthesis commentary, no diff log.`,
  ].join('\n');
}

/**
 * Asks for what the blog checks measure: the keyword in the H1, the first paragraph and an H2, and
 * a title within 60 characters and 580 pixels. Changing those limits in the checks means changing
 * this text too. The related keywords must be an array, if an empty one.
 */
function describeKeywords({ targetKeyword, relatedKeywords }: WritingPiece): string[] {
  return [
    ...when(
      targetKeyword,
      `Target keyword: "${targetKeyword}"`,
      `  - HARD RULE: the synthesized H1 (article title) MUST contain the primary keyword "${targetKeyword}" VERBATIM — every word, every hyphen, in the same order. Only capitalization may be normalized (acronyms upper case, the keyword title-cased). A donor H1 that already holds the keyword verbatim is the safest to keep; otherwise rewrite the H1 to hold it within the display limit of 60 characters / 580 pixels.`,
      '  - The primary keyword must also appear in the first paragraph and at least one H2.',
    ),
    ...when(
      relatedKeywords.length > 0,
      `Related keywords: ${relatedKeywords.join(', ')}`,
      "  - Weave these in where they fit organically. Don't force them.",
    ),
  ];
}

function describeRelease(piece: WritingPiece, pressProfile: PressProfile | null): string[] {
  // The text serves as condition and as content: when it is empty, no embargo line is written.
  const embargo = describeEmbargo(piece);
  return [
    describeReleaseDate(piece),
    ...when(
      embargo,
      `EMBARGO: instead of "FOR IMMEDIATE RELEASE" at the very top, write exactly "EMBARGOED UNTIL ${embargo}" on its own line.`,
    ),
    ...when(pressProfile, '', formatPressProfile(pressProfile)),
    '',
    ...describeQuotations(piece),
  ];
}

/**
 * Quotations come from one place only. The structured list wins, free text is used when the list
 * is empty, and with neither the model is told to leave a placeholder instead of inventing a
 * quote.
 */
function describeQuotations({ quotationsList, quotations }: WritingPiece): string[] {
  if (quotationsList.length > 0) {
    return [
      'QUOTATIONS (the ONLY allowed source of direct quotes — use each verbatim or near-verbatim, attributing each quote to its listed speaker):',
      formatQuotationsList(quotationsList),
    ];
  }
  // Text of nothing but spaces counts as no quotations, so the model does not get a heading with
  // nothing under it.
  if (quotations?.trim()) {
    return [
      'QUOTATIONS (the ONLY allowed source of direct quotes — use verbatim or near-verbatim, attributed):',
      quotations.trim(),
    ];
  }
  return [
    `QUOTATIONS: none supplied — use the placeholder ${QUOTE_PLACEHOLDER} exactly once. No invented quotes and no quotes taken from the sources.`,
  ];
}
