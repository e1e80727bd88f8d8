/*
 * Fetches the sitemap named in a piece and stores the pages it lists on that piece. The address is
 * checked, the file fetched within fixed limits and parsed, and only a flat list with at least one
 * page is kept. As the fetch takes time, the piece is compared again at the moment of storing. A
 * refusal on the way leaves the stored pages as they were.
 */
import { Router } from 'express';
import type { SitemapAnswer } from '#shared/writing/writing-sources.js';
import { Refusal } from '../../../utils/system/http/refusal.js';
import {
  answerFetchFailures,
  isWebAddress,
  readOutsidePage,
} from '../../../utils/tools/web-pages/outside-pages.js';
import { parseSitemapXml } from '../sitemap.js';
import {
  answerPiece,
  changePiece,
  findPiece,
  openWriting,
  readPathId,
  type WritingContext,
  type WritingServices,
} from '../writing-context.js';

const MAX_PAGES = 500;

/**
 * The limits handed to `readOutsidePage`: at most 2 MiB and 20 seconds.
 */
const SITEMAP = {
  accept: 'application/xml,text/xml,text/plain',
  maxBytes: 2 * 2 ** 20,
  timeoutMs: 20_000,
  describeStatus: (status: number) =>
    `Fetch failed (HTTP ${status}) — sitemap may be blocked, redirected, or behind auth`,
  // Many servers say nothing of the type of such files.
  isReadable: (contentType: string) => !contentType || /xml|text\/plain/.test(contentType),
  unreadable: 'Sitemap URL did not return XML content',
};

/** Keeps the pages of the user's site with the piece, so that a draft can link to them without any fetching. */
export function createSitemapRoutes(context: WritingContext, { safeFetch }: WritingServices) {
  return Router().post(
    '/content/pieces/:id/refresh-sitemap',
    answerFetchFailures<{ id: string }>('Sitemap could not be fetched safely', async (req, res) => {
      const files = openWriting(context);
      const id = readPathId(req);
      const { sitemapUrl } = await findPiece(files, id);
      const url = sitemapUrl.trim();
      if (!isWebAddress(url)) throw new Refusal(400, 'Set a valid http(s) sitemap URL on the piece first');
      const { source } = await readOutsidePage(safeFetch, url, SITEMAP);
      const { pages, isIndex } = parseSitemapXml(source);
      // Has to come before the check for no pages: an index is parsed to an empty list as well and
      // would get the wrong message.
      if (isIndex) {
        throw new Refusal(
          422,
          'URL points to a sitemap index (sitemap of sitemaps). Provide a flat sitemap URL or one of the child sitemaps listed inside.',
        );
      }
      if (pages.length === 0) {
        throw new Refusal(
          422,
          'Sitemap fetched but no <loc> entries found — verify the URL points to a valid sitemap.xml',
        );
      }
      // Copying the fields reads the `title` getter, so titles are worked out for the kept pages
      // only and stored as plain values.
      const sitemapPages = pages.slice(0, MAX_PAGES).map(({ url, title }) => ({ url, title }));
      const piece = await changePiece(files, id, (current) => {
        // Pages of the old address must not end up under a new one. Throwing here comes before the
        // assignment, so `current` stays untouched.
        if (current.sitemapUrl !== sitemapUrl) {
          throw new Refusal(409, 'The sitemap URL was changed meanwhile. Refresh the sitemap again.');
        }
        Object.assign(current, { sitemapPages, sitemapLastFetchedAt: new Date().toISOString() });
      });
      // `totalDiscovered` counts distinct addresses before the cut: 600 of them give 600
      // discovered and 500 stored.
      const counts = { totalDiscovered: pages.length, stored: sitemapPages.length };
      const answer: SitemapAnswer = { success: true, piece, ...counts };
      res.json(await answerPiece(files, req, answer));
    }),
  );
}
