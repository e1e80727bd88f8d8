/*
 * Brings a draft to Markdown and reads headings, sections and leads from it by pattern. HTML is
 * rewritten one kind of element after another, then leftover tags are stripped and entities
 * decoded. The readers below work on that result, in which readDraft has hidden code comments as
 * well.
 */
import { keepLetterForms } from '#shared/texts/letter-forms.js';
import { replaceElements } from '#shared/texts/match-elements.js';
import type { WritingPiece } from '#shared/writing/writing.js';
import { hideCodeComments } from '../draft-text/code-parts.js';

const ENTITIES: [RegExp, string][] = [
  [/&nbsp;/g, ' '],
  [/&amp;/g, '&'],
  [/&lt;/g, '<'],
  [/&gt;/g, '>'],
  [/&quot;/g, '"'],
  [/&#39;|&apos;/g, "'"],
];

/**
 * The order counts: pre comes first and strips the tags inside it, so the later rule for code puts
 * no backticks into a listing.
 */
const ELEMENTS: [names: string, write: Parameters<typeof replaceElements>[2]][] = [
  // Fences keep the comments in a listing from being read as headings.
  ['pre', ({ content }) => `\n\n\`\`\`\n${withoutTags(content)}\n\`\`\`\n\n`],
  ['h[1-3]', ({ name, content }) => `\n\n${'#'.repeat(Number(name[1]))} ${withoutTags(content).trim()}\n\n`],
  ['p', ({ content }) => `${content}\n\n`],
  ['li', ({ content }) => `- ${content.trim()}\n`],
  ['strong|b', ({ content }) => `**${content}**`],
  ['em|i', ({ content }) => `*${content}*`],
  [
    'a',
    ({ attributes, content }) => {
      // The closing quote must match the opening one, and a link without an address keeps just its
      // text.
      const [, , address] = /\shref\s*=\s*(["'])(.*?)\1/is.exec(attributes) ?? [];
      return address === undefined ? content : `[${content}](${address})`;
    },
  ],
  ['code', ({ content }) => `\`${content}\``],
];

/** The draft as the checks read it. */
export function readDraft({ draft }: Pick<WritingPiece, 'draft'>): string {
  return hideCodeComments(htmlToMarkdownForChecks(draft));
}

/** Brings the editor's HTML to the shape that the checks know. Markdown stays as it is; the result is never stored. */
export function htmlToMarkdownForChecks(draft: string | null | undefined): string {
  // A bare comparison such as a < b is no tag and leaves the draft untouched.
  if (!draft || !/<\/?[a-z][^<>]*>/i.test(draft)) return draft ?? '';
  const markdown = ELEMENTS.reduce(
    (text, [names, write]) => replaceElements(text, names, write),
    keepLetterForms(draft),
  )
    .replace(/<\/?[uo]l\b[^<>]*>/gi, '\n')
    .replace(/<br\s*\/?>/gi, '\n');
  // Entities are decoded after the tags are gone, so that an escaped tag in the text survives as
  // text.
  return ENTITIES.reduce(
    (text, [entity, character]) => text.replace(entity, character),
    withoutTags(markdown),
  )
    .replace(/\n{3,}/g, '\n\n')
    .trim();
}

export function readH1(markdown: string): string {
  // Whitespace has to follow the single sign, so a level-2 heading does not match.
  return /^#[^\S\n](.+)$/m.exec(markdown)?.[1]?.trim() ?? '';
}

export function readH2s(markdown: string): string[] {
  return Array.from(markdown.matchAll(/^##[^\S\n](.+)$/gm), ([, text = '']) => text.trim());
}

/** What stands below each level-2 heading. */
export function readSections(markdown: string): string[] {
  // What stands before the first heading is dropped, so the sections line up with the headings
  // from readH2s.
  return markdown.split(/^##[^\S\n].+$/m).slice(1);
}

export function readLeadParagraph(section: string): string {
  // The lead ends at the first blank line, even one with spaces in it.
  return section.trim().split(/\n\s*\n/, 1)[0] ?? '';
}

function withoutTags(html: string): string {
  return html.replace(/<[^<>]+>/g, '');
}
