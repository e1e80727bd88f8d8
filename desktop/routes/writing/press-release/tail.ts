import { escapeHtml } from '#shared/texts/escape-html.js';
import { linkifyUrls } from '#shared/texts/linkify-urls.js';
import { withoutEnd } from '#shared/texts/without-end.js';
import type { PressProfile } from '#shared/writing/writing.js';

/** Where the tail of a release may begin. */
const TAIL_STARTS = [
  /(?<=\n)#{2,3}\s+About\s+\S/gi,
  /(?<=\n)\*\*About\s[^*\n]+\*\*\s*(?:\n|$)/gi,
  /<h[23]>\s*About\s/gi,
  /(?<=\n)\*\*Media\s+Contact:?\*\*/gi,
  /(?<=\n)Media\s+Contact:\s*(?:\n|$)/gi,
  /<p>\s*<strong>\s*Media\s+Contact:?\s*<\/strong>/gi,
  /(?<=\n)###\s*$/g,
  /(?<=\n)-30-\s*$/g,
  // What the editor leaves of an end mark in Markdown.
  /<h[23]>\s*<\/h[23]>(?:\s*<p>\s*<\/p>)*\s*$/gi,
  /<p>\s*###\s*<\/p>\s*$/gi,
];

const HEADING =
  /^#{1,6}[^\S\n]+(\S.*)|<h[1-6]\b[^<>]*>((?:(?!<h[1-6]\b)[\s\S])*?)<\/h[1-6]>|^\*\*((?:About\s|Media\s+Contact)[^*\n]*)\*\*|^(Media\s+Contact:)\s*$|<strong>\s*(Media\s+Contact:?)\s*<\/strong>/gim;
const LONGEST_NAME = 4;

/**
 * Takes out what a model or an earlier run has put below a release: the paragraph about the organisation, the contact and
 * the end mark. Whatever has another heading belongs to the release, such as "About 300 jobs will be created". Of what stands
 * in `ownText`, which the author had before, only that goes for which the profile has something to put in its place.
 */
export function stripPressReleaseTail(
  draft: string | null | undefined,
  profile?: PressProfile | null,
  ownText = '',
): string {
  const text = draft ?? '';
  const own = new Set(readHeadings(ownText).map((title) => title.toLowerCase()));
  const isTail = (start: number) =>
    readHeadings(text.slice(start)).every((title) => {
      const isOwn = own.has(title.toLowerCase());
      if (!title || /^#+$/.test(title)) return true;
      if (/^Media\s+Contact\b/i.test(title)) {
        return !isOwn || Boolean(profile && composeMediaContactBlock(profile));
      }
      return isAboutCompany(title, profile) && (!isOwn || Boolean(profile?.boilerplate.trim()));
    });
  const starts = TAIL_STARTS.flatMap((start) => Array.from(text.matchAll(start), ({ index }) => index));
  const tailStart = starts.sort((a, b) => a - b).find(isTail);
  return text.slice(0, tailStart).trimEnd();
}

function readHeadings(text: string): string[] {
  return Array.from(text.matchAll(HEADING), (heading) =>
    heading
      .slice(1)
      .join('')
      .replace(/<[^<>]*>/g, '')
      .trim(),
  );
}

function isAboutCompany(title: string, profile: PressProfile | null | undefined): boolean {
  const name = withoutEnd(/^About\s+(\S.*)$/i.exec(title)?.[1] ?? '', /[\s:]/);
  if (/^(?:us|(?:the|our) (?:company|organi[sz]ation))$/i.test(name)) return true;
  const own = profile?.organization.name.trim();
  if (own) return isSameCompany(name, own);
  // Nobody has said how the company is called, but names have capitals, and "the New Ferry" is none.
  const words = name.split(/\s+/).filter((word) => !/^(?:of|and|for|&)$/.test(word));
  return words.length <= LONGEST_NAME && words.every((word) => /^\p{Ll}?\p{Lu}/u.test(word));
}

/** Also in short, or with its legal form. */
function isSameCompany(name: string, own: string): boolean {
  const [heading, known] = [name, own].map((text) => text.replace(/^the\s+/i, ''));
  const [short, long] = heading!.length < known!.length ? [heading!, known!] : [known!, heading!];
  const isBeginning = short !== '' && long.toLowerCase().startsWith(short.toLowerCase());
  return isBeginning && /^(?:[\s,]+(?:\p{Lu}[\p{L}.]*|&)){0,2}$/u.test(long.slice(short.length));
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
