import type { SitemapPage } from '#shared/writing/writing.js';
import { parseUrl } from '../../security/trusted-url.js';

/** The pages that a sitemap lists. An index lists further sitemaps instead, which are not followed. */
export function parseSitemapXml(xml: unknown): { pages: SitemapPage[]; isIndex: boolean } {
  if (typeof xml !== 'string') return { pages: [], isIndex: false };
  if (/<sitemapindex[\s>]/i.test(xml)) return { pages: [], isIndex: true };
  const addresses = Array.from(xml.matchAll(/<loc>([^<]*)<\/loc>/gi), ([, address = '']) => address.trim());
  const pages = [...new Set(addresses)].filter((address) => /^https?:\/\//i.test(address)).map(toPage);
  return { pages, isIndex: false };
}

/** "Local First Notes" for an address that ends in `/local-first-notes.html`. */
export function urlToTitle(url: string): string {
  const parsed = parseUrl(url);
  if (!parsed) return url;
  const segment = parsed.pathname.split('/').findLast(Boolean);
  if (!segment) return parsed.hostname;
  return segment
    .replace(/\.[a-z\d]+$/i, '')
    .replace(/[-_\s]+/g, ' ')
    .trim()
    .replace(/\b\w/g, (letter) => letter.toUpperCase());
}

/** Sitemaps list tens of thousands of pages, of which few are kept: titles are made only for those that are read. */
function toPage(url: string): SitemapPage {
  return {
    url,
    get title() {
      return urlToTitle(url);
    },
  };
}
