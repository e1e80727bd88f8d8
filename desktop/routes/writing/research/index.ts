/*
 * Finds pages for a piece in three steps: the model writes search queries, `findPages` runs them,
 * and the model ranks what they found. Without queries there is nothing to go on with, so that
 * step refuses the request; a failed ranking still gives the pages in the order in which they were
 * found. The answers share `found`, so the user sees the queries and search errors in each case.
 */
import { Router } from 'express';
import { cutText } from '#shared/texts/cut-text.js';
import {
  errorMessage,
  isRecord,
  type JsonRecord,
  listOf,
  recordOf,
  textOf,
} from '#shared/values/unknown-values.js';
import type { WritingPiece } from '#shared/writing/writing.js';
import type { ResearchAnswer, ResearchCandidate } from '#shared/writing/writing-sources.js';
import { parseUrl } from '../../../security/trusted-url.js';
import { parseModelList } from '../../../utils/models/model-output/parse-model-list.js';
import { withStop } from '../../../utils/models/model-policy/with-stop.js';
import { Refusal } from '../../../utils/system/http/refusal.js';
import { askWritingModel } from '../ask-model.js';
import { normalizeLinkHost } from '../checks/link-checks.js';
import {
  createStep,
  findPiece,
  openWriting,
  readBodyId,
  type WritingContext,
  type WritingServices,
} from '../writing-context.js';
import { type FoundPage, findPages } from './find-pages.js';
import { composeQueryPrompt, composeRankingPrompt } from './research-prompts.js';

const USUAL_RESULT_COUNT = 10;
/**
 * Three queries of eight results ask for 24 pages at most, so this limit bites only if a search
 * gives more than it was asked for.
 */
const MAX_RANKED = 40;
const MAX_RATIONALE_LENGTH = 300;

const FEATURE = 'content-writing-research';

/** Proposes pages that a text could cite. Stores nothing: the user decides what to keep. */
export function createResearchRoutes(context: WritingContext, services: WritingServices) {
  return Router().post(
    '/content/research',
    createStep(context, async (req, context, { signal }) => {
      const files = openWriting(context);
      const piece = await findPiece(files, readBodyId(req));
      const { narrowDirection, ...body } = recordOf(req.body);
      const direction = textOf(narrowDirection);
      // Checked before the first model call, which would have nothing to write queries from.
      if (!hasContext(piece, direction)) {
        throw new Refusal(400, 'Need some context to research — set a title, brief, or keywords first');
      }
      const resultCount = readResultCount(body.resultCount);
      const isQuick = textOf(body.searchDepth).toLowerCase() === 'quick';
      const queries = await writeQueries(context, piece, direction, isQuick ? 1 : 3);

      const excludedHosts = listExcludedHosts(piece, body.excludedDomains);
      const { pages, provider, searchErrors } = await findPages(context, withStop(services, signal), files, {
        queries,
        resultsPerQuery: isQuick ? 10 : 8,
        excludedHosts,
      });
      // The hosts are returned in their normalized form, the user's own site among them.
      const found = { queries, provider, excludedHosts: [...excludedHosts], searchErrors };
      if (pages.length === 0) {
        // Other keywords help only where there was a search.
        const message =
          searchErrors.length === queries.length
            ? `The web could not be searched. Check your network, and your Tavily API key if you use one. (${searchErrors[0]})`
            : 'Web search returned no usable results — try a different narrow-direction or broader keywords.';
        return { candidates: [], ...found, message } satisfies ResearchAnswer;
      }
      const candidates = pages.slice(0, MAX_RANKED);
      const ranking = composeRankingPrompt({ piece, direction, resultCount, queries, candidates });
      const { picks, failure } = await rankPages(context, ranking, candidates, resultCount);
      if (picks.length > 0) {
        return { candidates: picks, ...found } satisfies ResearchAnswer;
      }
      // `failure` is set only when the ranking threw. A reply that names no known page gives
      // `rankingFailed` without a message.
      const unranked = candidates.slice(0, resultCount).map((page) => ({ ...page, rationale: '' }));
      return {
        candidates: unranked,
        ...found,
        rankingFailed: true,
        message: failure,
      } satisfies ResearchAnswer;
    }),
  );
}

function hasContext(
  { title, brief, targetKeyword, relatedKeywords }: WritingPiece,
  direction: string,
): boolean {
  // Any one of these is enough, be it a single related keyword or just the direction typed for
  // this request.
  const facts = [title, brief.angleNotes, brief.audience, targetKeyword, ...relatedKeywords, direction];
  return facts.some(Boolean);
}

function readResultCount(value: unknown): number {
  // Keeps the count from 3 to 20: 50 gives 20, 1 gives 3, and "12 pages" gives 12. Missing or
  // unreadable values give 10, and so does 0, because `||` takes it for no value.
  return Math.min(20, Math.max(3, Number.parseInt(String(value), 10) || USUAL_RESULT_COUNT));
}

/** The user's own site is for internal links. */
function listExcludedHosts({ sitemapUrl }: WritingPiece, excludedDomains: unknown): Set<string> {
  // Users may type a bare domain or paste an address. Lower case comes first because the pattern
  // for the scheme is in lower case, and the scheme must go before the path is cut, or the cut
  // would begin at its slashes. `Example.com/blog` becomes `example.com`.
  const domains = listOf(excludedDomains).map((domain) =>
    textOf(domain)
      .trim()
      .toLowerCase()
      .replace(/^https?:\/\//, '')
      .replace(/\/.*/s, ''),
  );
  // The user's site and the typed domains get the same normal form as the hosts of found pages,
  // without which the comparison there would miss. Empty entries and a missing sitemap fall out.
  return new Set([parseUrl(sitemapUrl)?.hostname, ...domains].map(normalizeLinkHost).filter(Boolean));
}

async function writeQueries(
  context: WritingContext,
  piece: WritingPiece,
  direction: string,
  count: number,
): Promise<string[]> {
  const prompt = composeQueryPrompt(piece, direction, count);
  const { text } = await askWritingModel(context, { ...prompt, feature: FEATURE });
  // A reply that is no list counts as an empty one and is refused below. The model may also write
  // more queries than it was asked for, hence the cut.
  const queries = (parseModelList(text) ?? [])
    .map((query) => textOf(query).trim())
    .filter(Boolean)
    .slice(0, count);
  if (queries.length === 0) {
    throw new Refusal(
      502,
      'Could not generate research queries from the brief — try adding more context (angle notes, keywords, narrow direction)',
    );
  }
  return queries;
}

/** No picks when the model gave no usable order: the pages are worth showing all the same. */
async function rankPages(
  context: WritingContext,
  prompt: { system: string; user: string },
  pages: FoundPage[],
  resultCount: number,
): Promise<{ picks: ResearchCandidate[]; failure?: string }> {
  try {
    const { text } = await askWritingModel(context, { ...prompt, feature: FEATURE });
    const ranked = (parseModelList(text) ?? []).filter(isRecord);
    // Cut only after the unknown addresses are gone, so that they take no place from real picks.
    return { picks: pickRanked(ranked, pages).slice(0, resultCount) };
  } catch (error) {
    context.debugLog('[writing studio] research ranking failed', error);
    return { picks: [], failure: errorMessage(error) };
  }
}

/** Models make addresses up, so only those that were found count. */
function pickRanked(ranked: JsonRecord[], pages: FoundPage[]): ResearchCandidate[] {
  // Keyed by the whole address, query string included, so the model has to repeat it in full; only
  // case is forgiven.
  const left = new Map(pages.map((page) => [page.url.toLowerCase(), page]));
  return ranked.flatMap(({ url, rationale }) => {
    const key = textOf(url).trim().toLowerCase();
    const page = left.get(key);
    // Taken out once used, so a page that the model lists twice appears once, at its first rank
    // and with that rationale.
    left.delete(key);
    return page ? [{ ...page, rationale: cutText(textOf(rationale), MAX_RATIONALE_LENGTH) }] : [];
  });
}
