import type { PressProfile } from '../../../../src/shared/writing.js';
import { escapeHtml } from '../../../utils/knowledge/notebook/markdown-import/clean-html.js';

/** Where the tail of a release may begin. */
const TAIL_STARTS = [
  /(?<=\n)#{2,3}\s+About\s+\S/gi,
  /(?<=\n)\*\*About\s[^*\n]+\*\*\s*\n/gi,
  /<h[23]>\s*About\s/gi,
  /(?<=\n)\*\*Media\s+Contact:?\*\*/gi,
  /(?<=\n)Media\s+Contact:\s*\n/gi,
  /<p>\s*<strong>\s*Media\s+Contact:?\s*<\/strong>/gi,
  /(?<=\n)###\s*$/g,
  /(?<=\n)-30-\s*$/g,
  // What the editor leaves of an end mark in Markdown.
  /<h[23]>\s*<\/h[23]>(?:\s*<p>\s*<\/p>)*\s*$/gi,
  /<p>\s*###\s*<\/p>\s*$/gi,
];

const OTHER_HEADING =
  /^#{1,6}[^\S\n]+(?!About\b|Media\s+Contact\b|#)\S|<h[1-6]\b[^<>]*>(?:\s|<[^/][^<>]*>)*(?!About\b|Media\s+Contact\b)[^<\s]/im;

/**
 * Takes out what a model or an earlier run has put below a release: the paragraph about the organisation, the contact and
 * the end mark. A section such as "About the study" with others after it belongs to the release.
 */
export function stripPressReleaseTail(draft: string | null | undefined): string {
  const text = draft ?? '';
  const starts = TAIL_STARTS.flatMap((start) => Array.from(text.matchAll(start), ({ index }) => index));
  const tailStart = starts.sort((a, b) => a - b).find((start) => !OTHER_HEADING.test(text.slice(start)));
  return text.slice(0, tailStart).trimEnd();
}

/** The tail that ends each release, in the format of its body. */
export function buildPressReleaseTail(
  profile: PressProfile | null | undefined,
  format: 'markdown' | 'html' = 'markdown',
): string {
  const boilerplate = profile?.boilerplate.trim() ?? '';
  const heading = `About ${profile?.organization.name || 'the Company'}`;
  const contact = profile ? composeMediaContactBlock(profile) : '';
  if (format === 'html') {
    const about = boilerplate ? `<h2>${escapeHtml(heading)}</h2>${toHtmlParagraphs(boilerplate)}` : '';
    return `${about}${contact && toHtmlContact(contact)}<p>###</p>`;
  }
  return [boilerplate && `## ${heading}\n\n${boilerplate}`, contact, '###'].filter(Boolean).join('\n\n');
}

export function composeMediaContactBlock({ mediaContact }: PressProfile): string {
  const { name, role, email, phone } = mediaContact;
  const lines = [[name, role].filter(Boolean).join(', '), email, phone].filter(Boolean);
  return lines.length > 0 ? ['**Media Contact:**', ...lines].join('\n') : '';
}

/** Models write "CITY, STATE" where the brief names no city. */
export function injectPressDatelineCity(draft: string, profile: PressProfile | null | undefined): string {
  const [city, state] = splitLocation(profile);
  if (!city) return draft;
  const dateline = [city.toUpperCase(), state].filter(Boolean).join(', ');
  return draft.replace(/\bCITY,\s*STATE\b/g, () => dateline);
}

/** City and state or region, as far as they are known. */
export function splitLocation(profile: PressProfile | null | undefined): string[] {
  const parts = profile?.organization.location.split(',').map((part) => part.trim()) ?? [];
  return parts.filter(Boolean).slice(0, 2);
}

/** Makes links of the web addresses in a text that is already escaped. */
export function linkifyUrls(escapedText: string): string {
  return escapedText.replace(/https?:\/\/(?:(?!&(?:gt|lt|quot);)[^\s<>"])+/g, (run) => {
    const url = run.replace(/[.,;:!?)\]}>]+$/, '');
    const link = `<a target="_blank" rel="noopener noreferrer" href="${url}">${url}</a>`;
    return link + run.slice(url.length);
  });
}

function toHtmlParagraphs(text: string): string {
  return text
    .split(/\n{2,}/)
    .map((paragraph) => `<p>${linkifyUrls(escapeHtml(paragraph)).replace(/\n/g, '<br>')}</p>`)
    .join('');
}

function toHtmlContact(contact: string): string {
  const [, ...lines] = contact.split('\n');
  return `<p>${['<strong>Media Contact:</strong>', ...lines.map(escapeHtml)].join('<br>')}</p>`;
}
