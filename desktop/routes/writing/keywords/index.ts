/*
 * Serves three ways to find keywords: looking up given seeds, having the model derive seeds from a
 * piece, and doing both and then ranking the results to propose a primary keyword. The last feeds
 * the extracted seeds to the lookup, leaves out phrases that the piece has, and hands the rest to
 * the ranking. Numbers out of range are clamped rather than refused. When a lookup leaves nothing
 * to offer, a message tells whether the service failed or the phrases were too narrow.
 */
import { Router } from 'express';
import { type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { WritingPiece } from '#shared/writing/writing.js';
import type { KeywordsAnswer, PrimaryKeywordAnswer, SeedsAnswer } from '#shared/writing/writing-sources.js';
import { onFailure, Refusal } from '../../../utils/system/http/refusal.js';
import {
  createStep,
  findPiece,
  openWriting,
  readBodyId,
  type WritingContext,
  type WritingServices,
} from '../writing-context.js';
import { expandSeeds, requireKeywordKey } from './expand-seeds.js';
import { extractSeeds } from './extract-seeds.js';
import { rankKeywords } from './rank-keywords.js';

const MAX_SEEDS = 20;
const USUAL_SEED_COUNT = 5;
const USUAL_LIMIT = 20;
const MAX_LIMIT = 50;
const PRIMARY_LIMIT = 12;
/**
 * Bounds the list that is handed to the ranking. Each seed asks for up to 24 rows, 12 from either
 * report.
 */
const MAX_CANDIDATES = 36;

const TOO_NARROW =
  'returned no Semrush data across both broad-match and related endpoints — typically brand-specific or extreme-niche phrasing.';
const EXAMPLE = '"knowledge management software"';

/** Proposes keywords for a piece. Stores nothing: the user decides what to keep. */
export function createKeywordRoutes(context: WritingContext, services: WritingServices) {
  const router = Router();

  router.post('/content/semrush/suggest', async (req, res) => {
    const body = recordOf(req.body);
    // Read before the key is asked for, so a request without seeds gets its 400 even when no key
    // is set.
    const seeds = readSeeds(body);
    const database = textOf(body.database) || 'us';
    // The limit holds for each report: 99 becomes 50, -3 becomes 1, and 0 or a text that is no
    // number becomes 20.
    const { rows, ...searched } = await expandSeeds(context, services, seeds, {
      apiKey: requireKeywordKey(context),
      database,
      limit: Math.min(MAX_LIMIT, Math.max(1, Math.trunc(Number(body.limit)) || USUAL_LIMIT)),
    });
    const message = explainNothing(seeds, searched, {
      tooNarrow: `All ${seeds.length} ${seeds.length === 1 ? 'seed' : 'seeds'} ${TOO_NARROW} Try a broader phrase or add additional seeds via Fan out from brief.`,
      other: 'No keywords returned — try a broader seed phrase.',
    });
    res.json({
      suggestions: rows,
      seeds,
      ...searched,
      ...(rows.length > 0 ? { database } : { message }),
    } satisfies KeywordsAnswer);
  });

  router.post(
    '/content/semrush/extract-seeds',
    onFailure({ status: 502 }),
    createStep(context, async (req, context) => {
      const id = readBodyId(req);
      const piece = await findPiece(openWriting(context), id);
      const wishes = readWishes(piece, recordOf(req.body));
      return (await extractSeeds(context, piece, wishes)) satisfies SeedsAnswer;
    }),
  );

  router.post(
    '/content/semrush/suggest-primary',
    createStep(context, async (req, context) => {
      const id = readBodyId(req);
      const piece = await findPiece(openWriting(context), id);
      // Checked before the extraction, so a missing key does not cost a model call.
      const apiKey = requireKeywordKey(context);
      const body = recordOf(req.body);
      const wishes = readWishes(piece, body);
      // Any failure of the extraction becomes a 502 with its message. Failures of the other steps
      // are not caught here and keep their own status.
      const extracted = await extractSeeds(context, piece, wishes).catch((error: Error) => {
        throw new Refusal(502, error.message || 'Seed extraction failed');
      });
      const { seeds, droppedSeeds } = extracted;
      // Seeds came, but the filter dropped them all. The refusal carries the whole extraction
      // along, so the user can see which names were the cause.
      if (seeds.length === 0) {
        throw new Refusal(
          422,
          `All extracted seeds were rejected by the post-filter — the model anchored on brand names. Try the narrow-search direction with a generic category-level phrase (e.g. ${EXAMPLE}), or disable the brand-name filter in the modal.`,
          { ...extracted },
        );
      }
      const { rows, ...searched } = await expandSeeds(context, services, seeds, {
        apiKey,
        database: textOf(body.database) || 'us',
        limit: PRIMARY_LIMIT,
      });
      const { narrowSearch } = wishes;
      const found = { seeds, droppedSeeds, narrowSearch, ...searched };
      // Lowered on both sides, so the target 'Tide Table' also rules out the row 'tide table'.
      const known = new Set(
        [piece.targetKeyword, ...piece.relatedKeywords].map((phrase) => phrase.toLowerCase()),
      );
      // Filtering comes before the cut, so known phrases take no places. The rows are sorted by
      // volume, so the cut loses the least searched for.
      const candidates = rows
        .filter(({ phrase }) => !known.has(phrase.toLowerCase()))
        .slice(0, MAX_CANDIDATES);
      // Also reached when rows came but the piece has all of them already.
      if (candidates.length === 0) {
        const message = explainNothing(seeds, searched, {
          tooNarrow: `All ${seeds.length} seeds ${TOO_NARROW} Try the narrow-search direction with a generic category-level phrase (e.g. ${EXAMPLE} instead of a brand name), or increase the seed count to give the model more chances.`,
          other:
            'No new candidates returned by Semrush. Try a different narrow-search direction or add more brief context.',
        });
        return { candidates: [], ...found, message } satisfies PrimaryKeywordAnswer;
      }
      const ranking = await rankKeywords(context, piece, narrowSearch, candidates);
      return { ...ranking, ...found } satisfies PrimaryKeywordAnswer;
    }),
  );

  return router;
}

/**
 * A list of seeds outranks the single keyword even when it is empty, so an empty list beside the
 * keyword 'tides' is refused.
 */
function readSeeds({ seeds, keyword }: JsonRecord): string[] {
  const texts = (Array.isArray(seeds) ? seeds : [keyword]).map((seed) => textOf(seed).trim()).filter(Boolean);
  if (texts.length === 0) {
    throw new Refusal(400, 'Provide at least one seed phrase via `seeds: [...]` or `keyword: "..."`');
  }
  return texts.slice(0, MAX_SEEDS);
}

function readWishes({ title, brief }: WritingPiece, body: JsonRecord) {
  const narrowSearch = textOf(body.narrowSearch);
  if (![title, brief.angleNotes, brief.audience, narrowSearch].some(Boolean)) {
    throw new Refusal(
      400,
      'Need some context to seed suggestions — set a title, add angle notes, or fill in the narrow-search field',
    );
  }
  // Takes 4.9 as 4. Zero or no number falls back to 5, and the bounds below turn 99 into 20 and -3
  // into 1.
  const seedCount = Number.parseInt(String(body.seedCount), 10) || USUAL_SEED_COUNT;
  // The brand filter is on unless the body holds the boolean false. A missing value or the text
  // 'false' leaves it on.
  return {
    narrowSearch,
    seedCount: Math.min(MAX_SEEDS, Math.max(1, seedCount)),
    filterBrandNames: body.filterBrandNames !== false,
  };
}

function explainNothing(
  seeds: string[],
  { noDataSeeds, fetchErrors }: Pick<KeywordsAnswer, 'noDataSeeds' | 'fetchErrors'>,
  { tooNarrow, other }: { tooNarrow: string; other: string },
): string {
  // A service that was not reached says nothing about the phrases.
  if (fetchErrors.length > 0) return `Semrush gave no proper answer. ${fetchErrors[0]}. Try again later.`;
  // Each seed without rows is in noDataSeeds, so equal lengths mean that no seed found anything.
  return noDataSeeds.length === seeds.length ? tooNarrow : other;
}
