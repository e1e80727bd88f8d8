/*
 * Builds the user prompt for a first draft out of a piece and its profiles, as one text joined
 * line by line. Both kinds of writing share the opening lines, the tone and the sources. A press
 * release then gets its date, embargo, press profile and quotations, while other pieces get
 * keywords and internal pages before the sources. Each helper returns lines, and an empty result
 * drops out of the prompt together with its heading.
 */
import type { PressProfile, ToneProfile, WritingPiece } from '#shared/writing/writing.js';
import { parseUrl } from '../../../security/trusted-url.js';
import {
  formatPressProfile,
  formatQuotationsList,
  formatSources,
  formatToneProfile,
} from '../prompt-blocks/prompt-blocks.js';
import { when, writingTypeLine } from '../prompt-blocks/prompt-lines.js';
import { describeEmbargo, describeReleaseDate } from './release-dates.js';
import { describeSeo } from './seo-section.js';
import { BLOG_SOURCES, LINK_REMINDER, QUOTE_PLACEHOLDER, RELEASE_SOURCES } from './source-rules.js';

/**
 * With 60 stored pages the prompt lists the first 50, as [i1] to [i50].
 */
const MAX_INTERNAL_PAGES = 50;

/**
 * Ends without a full stop because both users of it go on with a comma and say to whom the quotes
 * belong.
 */
const ONLY_QUOTES =
  'QUOTATIONS — these are the ONLY allowed source of direct quotes in the press release. Use each one verbatim or near-verbatim (light grammar/flow edits OK)';

/** All that the piece tells about the text that is wanted. What it does not say is left out. */
export function assembleDraftPrompt(
  piece: WritingPiece,
  toneProfile: ToneProfile | null,
  pressProfile: PressProfile | null,
): string {
  // Decides on whole sections: a release that has a target keyword still gets no SEO block, and a
  // blog post that has a release date gets no dateline.
  const isRelease = piece.writingType === 'press_release';
  const { title, brief } = piece;
  const angle = brief.angleNotes?.trim();
  const audience = brief.audience?.trim();
  return [
    writingTypeLine(piece),
    ...when(title, `Working title: ${title}`),
    ...when(angle, '', '>>> ANGLE / FRAMING NOTES (top priority — override default templates):', angle),
    ...when(brief.targetLength, `Target length: ~${brief.targetLength} words`),
    ...when(audience, `Audience: ${audience}`),
    ...section(
      'TONE PROFILE (BINDING — write in this voice; override default register if it conflicts):',
      formatToneProfile(toneProfile?.profile),
    ),
    ...(isRelease ? [] : [...section(...describeSeo(piece)), ...section(...describeInternalPages(piece))]),
    ...describeSources(piece, isRelease ? RELEASE_SOURCES : BLOG_SOURCES),
    ...(isRelease ? describeRelease(piece, pressProfile) : []),
    '',
    '---',
    'Write the full draft now. Output only the draft body — no preamble, no commentary, no explanation of choices.',
    ...when(!isRelease && piece.sources.some(({ sourceUrl }) => sourceUrl?.trim()), LINK_REMINDER),
  ].join('\n');
}

/** Nothing while there is only a heading. */
function section(...lines: string[]): string[] {
  // The second line stands for the body. A heading followed by an empty text gives nothing, and so
  // does the empty list that `describeSeo` or `describeInternalPages` returns, so no lone rule or
  // heading is left in the prompt.
  return when(lines.length > 1 && lines[1], '', '---', lines);
}

function describeInternalPages({ sitemapUrl, sitemapPages }: WritingPiece): string[] {
  // An empty result here makes `section` leave out the linking rules too, which would mean nothing
  // without a list.
  if (!sitemapUrl || sitemapPages.length === 0) return [];
  return [
    `INTERNAL PAGES (from ${parseUrl(sitemapUrl)?.hostname || 'sitemap'}) — weave 2-5 contextually-relevant internal links into the draft where they fit naturally:`,
    ...sitemapPages
      .slice(0, MAX_INTERNAL_PAGES)
      .map(({ url, title }, index) => `[i${index + 1}] ${url} — ${title}`),
    '',
    'Interlinking rules:',
    '- Use Markdown link syntax with the full URL from the list, never a relative path.',
    '- Link only where the topical match is genuine.',
    "- Prefer a related keyword that matches a page's topic as its anchor text.",
    '- Max 1 internal link per paragraph. Aim for 2-5 internal links across the whole draft.',
    '- Internal and external links are both inline Markdown links and should form a natural mix.',
  ];
}

function describeSources(
  { sources }: WritingPiece,
  { heading, rules }: { heading: string; rules: string[] },
): string[] {
  // Without any formatted source the heading and the rules about sources go as well.
  const block = formatSources(sources);
  return when(block, '', '---', heading, block, '', rules);
}

function describeRelease(piece: WritingPiece, pressProfile: PressProfile | null): string[] {
  // Undefined where the piece has no readable embargo, and then the prompt says nothing of one.
  // The date line stands in either case, since `describeReleaseDate` falls back to today.
  const embargo = describeEmbargo(piece);
  return [
    '',
    '---',
    describeReleaseDate(piece),
    'If the brief supplies no city, write the placeholder "CITY, STATE" in the dateline; the user replaces it before publishing.',
    ...when(
      embargo,
      `EMBARGO: this release is embargoed until ${embargo}. Instead of "FOR IMMEDIATE RELEASE" at the very top, write exactly "EMBARGOED UNTIL ${embargo}" on its own line.`,
    ),
    ...when(pressProfile, '', formatPressProfile(pressProfile)),
    '',
    '---',
    ...describeQuotations(piece),
  ];
}

function describeQuotations({ quotationsList, quotations }: WritingPiece): string[] {
  // Quotations with a speaker of their own come first: once the list has an entry, the free text
  // in `quotations` is not read.
  if (quotationsList.length > 0) {
    return [
      `${ONLY_QUOTES}, attributed to the speaker listed beside it. Do NOT extract quotes from the sources and do NOT invent any. When several speakers appear, attribute each quote to its own speaker.`,
      '',
      formatQuotationsList(quotationsList),
    ];
  }
  // Blank text counts as none and falls through to the placeholder.
  if (quotations?.trim()) {
    return [
      `${ONLY_QUOTES}, attributed to the supplied spokesperson with their title. Do NOT extract quotes from the sources and do NOT invent any.`,
      '',
      quotations.trim(),
    ];
  }
  // Without this the model would have no instruction for a release that has no quotes, so it is
  // told to leave a marked gap instead of inventing one.
  return [
    `QUOTATIONS: (none supplied) — write the placeholder quote ${QUOTE_PLACEHOLDER} exactly once, at the natural quote position. Do NOT invent a quote, extract one from the sources or paraphrase the brief into one.`,
  ];
}
