/*
 * Scores how well a blog draft uses its target keyword and its related keywords. Both checks rely
 * on containsPhrase to decide what counts as a hit, so a change there moves both scores. The
 * target keyword is looked for in three places and scored by how many of them hold it; related
 * keywords are looked for in the whole draft and scored by the share found.
 */
import { literalPattern } from '#shared/texts/literal-pattern.js';
import { readH1, readH2s } from './checked-draft.js';
import { defineCheck, notAbout } from './define-check.js';

export const checkTargetKeyword = defineCheck(
  { id: 'target-keyword', label: 'Target Keyword', weight: 1, writingType: 'blog' },
  ({ title, targetKeyword }, draft) => {
    const keyword = (targetKeyword ?? '').trim();
    if (!keyword) return notAbout('No target keyword set');
    // Without an H1 in the draft, the title of the piece stands in for it. A draft without H2s
    // gives an empty list, for which some() is false, so that place counts as missing.
    const places = [
      { wanted: 'H1', found: 'H1', texts: [readH1(draft) || (title ?? '')] },
      { wanted: 'first paragraph', found: 'first paragraph', texts: [readFirstParagraph(draft)] },
      { wanted: 'any H2', found: 'an H2', texts: readH2s(draft) },
    ].map((place) => ({ ...place, hasIt: place.texts.some((text) => containsPhrase(text, keyword)) }));
    const found = places.filter((place) => place.hasIt);
    const missing = places.filter((place) => !place.hasIt).map(({ wanted }) => wanted);
    switch (found.length) {
      case 3:
        return {
          status: 'pass',
          score: 1,
          message: `"${keyword}" present in H1, first paragraph, and ≥1 H2`,
        };
      case 2:
        return { status: 'warn', score: 0.66, message: `"${keyword}" missing from: ${missing[0]}` };
      case 1:
        return {
          status: 'warn',
          score: 0.33,
          message: `"${keyword}" only in ${found[0]!.found} — missing ${missing.join(' + ')}`,
        };
      default:
        return {
          status: 'fail',
          score: 0,
          message: `"${keyword}" not found in H1, first paragraph, or any H2`,
        };
    }
  },
);

export const checkRelatedKeywords = defineCheck(
  { id: 'related-keywords', label: 'Related Keywords', weight: 0.7, writingType: 'blog' },
  ({ relatedKeywords }, draft) => {
    const keywords = (relatedKeywords ?? []).filter(Boolean);
    if (keywords.length === 0) return notAbout('No related keywords set');
    const found = keywords.filter((keyword) => containsPhrase(draft, keyword)).length;
    const ratio = found / keywords.length;
    const share = `${found} of ${keywords.length} related keywords`;
    // With 2 of 3 found the ratio is 0.67, a warning with that score; 7 of 10 passes and scores a
    // full 1.
    if (ratio >= 0.7) return { status: 'pass', score: 1, message: `${share} integrated naturally` };
    if (ratio >= 0.3) {
      return {
        status: 'warn',
        score: ratio,
        message: `${share} integrated — could weave in more where natural`,
      };
    }
    return { status: 'fail', score: ratio, message: `Only ${share} appear in the draft` };
  },
);

/** Plain words must stand as such, so that "ai" is not found in "said". */
export function containsPhrase(text: string, phrase: string): boolean {
  const wanted = phrase.trim().toLowerCase();
  if (!wanted) return false;
  // A word boundary needs a word character at the edge of the phrase. After "c++" it would match
  // only if a letter followed directly, so such phrases go to the plain substring search below.
  if (/^[a-z\d]+(?:[\s-][a-z\d]+)*$/.test(wanted))
    return new RegExp(`\\b${literalPattern(wanted)}\\b`, 'i').test(text);
  return text.toLowerCase().includes(wanted);
}

function readFirstParagraph(draft: string): string {
  // Heading lines go first, so that the H1 is not taken for the paragraph: "# Title", a blank line
  // and "Intro" leave "Intro" as the first block with text.
  const body = draft.replace(/^#{1,6}[^\S\n].+$/gm, '');
  return body.split(/\n\s*\n/).find((paragraph) => paragraph.trim()) ?? '';
}
