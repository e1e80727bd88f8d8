import { type Request, Router } from 'express';
import { cutText } from '#shared/texts/cut-text.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { parseTweetUrl, type TweetSourceAnswer, type TweetSourceList } from '#shared/writing/tweet-drafts.js';
import {
  addSource,
  changeSource,
  describeSource,
  describeTextSource,
  findSourceOfPage,
  isSourceId,
  readLabel,
  readSources,
  removeSource,
} from '../../utils/feeds/tweet-drafts/draft-sources.js';
import { onFailure, Refusal } from '../../utils/system/http/refusal.js';
import type { SafeFetch } from '../../utils/system/http/safe-fetch.js';
import { answerFetchFailures, isWebAddress, readWebPage } from '../../utils/tools/web-pages/outside-pages.js';
import { type DraftsContext, requireDraftsFolder } from './drafts-context.js';

const SHORTEST_PAGE = 50;
const MAX_PAGE_LENGTH = 20_000;
/** The last character may have been cut off as a whole. */
const CUT_PAGE_LENGTH = MAX_PAGE_LENGTH - 1;

const REFUSED_ADDRESS = { status: 400 };
const FETCH_FAILURES = {
  SCHEME_FORBIDDEN: REFUSED_ADDRESS,
  URL_CREDENTIALS_FORBIDDEN: REFUSED_ADDRESS,
  INVALID_URL: REFUSED_ADDRESS,
  BODY_TOO_LARGE: { status: 413, error: 'URL response exceeded the 5 MB safety limit' },
};

/** Texts and web pages that drafts may start from. */
export function createSourceRoutes(context: DraftsContext & { safeFetch: SafeFetch }) {
  const { safeFetch, clock } = context;
  const router = Router();

  router.get('/tweet-drafts/sources', onFailure({ error: 'Failed to list sources' }), async (_req, res) => {
    const sources = await readSources(requireDraftsFolder(context));
    res.json({ sources } satisfies TweetSourceList);
  });

  router.post(
    '/tweet-drafts/sources',
    onFailure({ error: 'Failed to add source' }),
    async ({ body }, res) => {
      const folder = requireDraftsFolder(context);
      const { content, label } = recordOf(body);
      if (!textOf(content).trim()) throw new Refusal(400, 'content is required');
      const source = describeTextSource(textOf(content), label);
      const answer = await addSource(folder, source, clock.now());
      const isCut = source.content.length < textOf(content).trim().length;
      res.json({ ...answer, ...(isCut && { truncated: true }) } satisfies TweetSourceAnswer);
    },
  );

  router.post(
    '/tweet-drafts/sources/from-url',
    answerFetchFailures(
      'URL could not be fetched safely',
      async ({ body }, res) => {
        const folder = requireDraftsFolder(context);
        const { url, label, isForPiece } = recordOf(body);
        const sourceUrl = textOf(url).trim();
        if (!isWebAddress(sourceUrl)) throw new Refusal(400, 'url must start with http:// or https://');
        const existing = await findSourceOfPage(folder, sourceUrl);
        if (existing) {
          res.json({ source: existing, wasExisting: true, ...markCut(existing) } satisfies TweetSourceAnswer);
          return;
        }
        const { title, text } = await readWebPage(safeFetch, sourceUrl);
        if (text.length < SHORTEST_PAGE) {
          throw new Refusal(
            422,
            'Page fetched but yielded no usable text (heavy JS, paywall, or login wall)',
          );
        }
        const tweetMeta = parseTweetUrl(sourceUrl);
        const source = {
          type: tweetMeta ? ('tweet_url' as const) : ('url' as const),
          label: readLabel(label) || readLabel(title) || sourceUrl,
          content: cutText(text, MAX_PAGE_LENGTH),
          sourceUrl,
          ...(tweetMeta && { tweetMeta }),
        };
        // What somebody reads for a text that is not published yet must not turn up in tweets.
        const answer: TweetSourceAnswer = isForPiece
          ? { source: describeSource(source, clock.now()) }
          : await addSource(folder, source, clock.now());
        res.json({ ...answer, ...markCut(source) } satisfies TweetSourceAnswer);
      },
      FETCH_FAILURES,
    ),
  );

  router.patch(
    '/tweet-drafts/sources/:id',
    onFailure({ error: 'Failed to update source' }),
    async (req, res) => {
      const folder = requireDraftsFolder(context);
      const source = await changeSource(folder, requireSourceId(req), recordOf(req.body));
      if (source === 'not-found') throw new Refusal(404, 'Source not found');
      if (source === 'duplicate') throw new Refusal(409, 'Another source is the same already');
      res.json({ source } satisfies TweetSourceAnswer);
    },
  );

  router.delete(
    '/tweet-drafts/sources/:id',
    onFailure({ error: 'Failed to delete source' }),
    async (req, res) => {
      const folder = requireDraftsFolder(context);
      if (!(await removeSource(folder, requireSourceId(req)))) throw new Refusal(404, 'Source not found');
      res.json({ success: true });
    },
  );

  return router;
}

function requireSourceId({ params: { id } }: Request<{ id: string }>): string {
  if (!isSourceId(id)) throw new Refusal(400, 'Invalid source id');
  return id;
}

/** Also for a page that was read earlier. */
function markCut({ content }: { content: string }) {
  return content.length >= CUT_PAGE_LENGTH ? { truncated: true as const } : {};
}
