/*
 * Judges the links of a blog draft in two ways: how many different pages of the user's own site it
 * links to, and how many of the attached sources it links inline. Both take the links from
 * findLinks and compare normalized forms instead of raw addresses, so that spelling variants of
 * one page match. The host rule is shared through normalizeLinkHost; sourceKey builds on it for
 * sources.
 */
import { findLinks } from '#shared/markdown/links.js';
import { countOf } from '#shared/texts/count-of.js';
import { cutText } from '#shared/texts/cut-text.js';
import type { SourceItem } from '#shared/writing/writing.js';
import { parseUrl } from '../../../security/trusted-url.js';
import { defineCheck, notAbout } from './define-check.js';

/**
 * A label of up to 40 characters is shown whole; a longer one is cut with 38 as the limit, which
 * leaves room for the ellipsis.
 */
const MAX_LABEL_LENGTH = 40;
const CUT_LABEL_LENGTH = 38;

export const checkInterlinks = defineCheck(
  { id: 'interlinks', label: 'Internal Links', weight: 0.7, writingType: 'blog' },
  ({ sitemapUrl, sitemapPages }, draft) => {
    if (!sitemapUrl || !sitemapPages?.length) return notAbout('No sitemap configured');
    const site = parseUrl(sitemapUrl)?.hostname;
    // The result carries its own weight of 0.5 beside the 0.7 of the definition, as nothing about
    // the draft could be measured.
    if (!site) return { status: 'warn', score: 0.5, weight: 0.5, message: 'Could not parse sitemap URL' };
    const pages = findLinks(draft)
      .map(({ address }) => parseUrl(address))
      .filter((url) => url && normalizeLinkHost(url.hostname) === normalizeLinkHost(site))
      .map((url) => `${url!.protocol}//${normalizeLinkHost(url!.hostname)}${url!.pathname}${url!.search}`);
    // The set counts pages, not links: two links to one page that differ in their fragment count
    // once, since the fragment is not part of the string. The query is, so two queries on one path
    // count as two.
    const count = new Set(pages).size;
    if (count === 0) return { status: 'fail', score: 0, message: `No internal links to ${site}` };
    if (count === 1) {
      return {
        status: 'warn',
        score: 0.5,
        message: `Only 1 internal link to ${site} — aim for 2-3 contextual placements`,
      };
    }
    return { status: 'pass', score: 1, message: `${count} internal links to ${site}` };
  },
);

export const checkSourcesCited = defineCheck(
  { id: 'sources-cited', label: 'Sources Cited', weight: 1, writingType: 'blog' },
  ({ sources }, draft) => {
    if (!sources?.length) return notAbout('No sources attached');
    // Sources without a URL cannot be linked, so they stay out of the score. This filter is also
    // what allows the non-null assertions on sourceUrl further down.
    const linkable = sources.filter(({ sourceUrl }) => sourceUrl?.trim());
    if (linkable.length === 0) {
      return {
        status: 'pass',
        score: 1,
        weight: 0.5,
        message: `${countOf(sources.length, 'source')} attached as background (none have URLs to link inline)`,
      };
    }
    const linked = new Set(findLinks(draft).map(({ address }) => sourceKey(address)));
    const bare = linkable.filter(({ sourceUrl }) => !linked.has(sourceKey(sourceUrl!)));
    const cited = linkable.length - bare.length;
    const total = countOf(linkable.length, 'linkable source');
    const names = bare.map(nameSource).join('; ');
    if (cited === 0) {
      return {
        status: 'fail',
        score: 0,
        message: `0 of ${total} cited inline — link sources contextually with [anchor text](URL) where the prose engages them. Missing: ${names}`,
      };
    }
    if (bare.length > 0) {
      // With 3 linkable sources of which 1 is linked, the score is 0.33 and the message names the
      // other 2.
      return {
        status: 'warn',
        score: cited / linkable.length,
        message: `${cited} of ${total} cited inline — still bare: ${names}`,
      };
    }
    return { status: 'pass', score: 1, message: `All ${total} cited inline ✓` };
  },
);

/** The same for a site with and without its "www". */
export function normalizeLinkHost(host: string | null | undefined): string {
  return (host ?? '').toLowerCase().replace(/^www\./, '');
}

/** One key for all addresses of a page, whatever campaign or scheme they carry. */
export function sourceKey(address: string): string {
  // Scheme, query, fragment and one trailing slash are dropped, so the paths "/a/" and "/a" on one
  // host give the same key. An address that does not parse is compared as lower-case text.
  const url = parseUrl(address);
  return url ? normalizeLinkHost(url.hostname) + url.pathname.replace(/\/$/, '') : address.toLowerCase();
}

function nameSource({ label, sourceUrl }: SourceItem): string {
  const name = (label ?? '').trim();
  // An unparsed address gives an empty host here, and the raw address is then shown instead.
  if (!name) return normalizeLinkHost(parseUrl(sourceUrl!)?.hostname) || sourceUrl!;
  return name.length > MAX_LABEL_LENGTH ? `${cutText(name, CUT_LABEL_LENGTH).trimEnd()}…` : name;
}
