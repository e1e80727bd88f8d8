/*
 * Assembles a schema.org NewsArticle as a plain object from a piece, its final draft and the press
 * profile. The clock is only a default argument, so callers can fix the day.
 */
import { cutText } from '#shared/texts/cut-text.js';
import { localDay } from '#shared/values/local-day.js';
import { findHeadline } from '#shared/writing/draft-title.js';
import type { PressProfile, WritingPiece } from '#shared/writing/writing.js';
import { splitLocation } from './tail.js';

const MAX_HEADLINE_LENGTH = 200;

/** What search engines read of a press release, for the head of its web page. Null while nobody is known to issue it. */
export function buildPressReleaseSchema(
  { title, releaseDate }: Pick<WritingPiece, 'title' | 'releaseDate'>,
  finalDraft: string,
  pressProfile: PressProfile | null | undefined,
  now = Date.now(),
) {
  const organization = pressProfile?.organization;
  if (!organization?.name) return null;
  const { name, url, logoUrl, foundingYear } = organization;
  // A heading in the draft wins over the title of the piece.
  const headline = findHeadline(finalDraft)?.title || (title || 'Untitled').trim();
  const releaseDay = releaseDate.trim();
  const place = splitLocation(pressProfile).join(', ');
  // Spreading an empty string or `false` adds no key, so unknown details are left out: "1999"
  // gives a `foundingDate`, "since 1999" gives none.
  const publisher = {
    '@type': 'Organization',
    name,
    ...(url && { url }),
    ...(logoUrl && { logo: { '@type': 'ImageObject', url: logoUrl } }),
    ...(/^\d{4}$/.test(foundingYear) && { foundingDate: foundingYear }),
  };
  // The author is a copy, so that changing one of the two leaves the other alone.
  return {
    '@context': 'https://schema.org',
    '@type': 'NewsArticle',
    headline: cutText(headline, MAX_HEADLINE_LENGTH),
    datePublished: /^\d{4}-\d\d-\d\d$/.test(releaseDay) ? releaseDay : localDay(now),
    publisher,
    author: structuredClone(publisher),
    ...(place && { spatialCoverage: { '@type': 'Place', name: place } }),
  };
}
