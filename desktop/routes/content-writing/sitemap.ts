import type { SitemapPage } from '../../../src/shared/writing.js';
import { parseUrl } from './parse-url.js';

/** The pages that a sitemap lists. An index lists further sitemaps instead, which are not followed. */
export function parseSitemapXml(xml: unknown): { pages: SitemapPage[]; isIndex: boolean } {
  if (typeof xml !== 'string') return { pages: [], isIndex: false };
  if (/<sitemapindex[\s>]/i.test(xml)) return { pages: [], isIndex: true };
  const addresses = Array.from(xml.matchAll(/<loc>([^<]*)<\/loc>/gi), ([, address = '']) => address.trim());
  const pages = [...new Set(addresses)]
    .filter((address) => /^https?:\/\//i.test(address))
    .map((url) => ({ url, title: urlToTitle(url) }));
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
    .split(/[-_\s]+/)
    .filter(Boolean)
    .map((word) => word.charAt(0).toUpperCase() + word.slice(1))
    .join(' ');
}
