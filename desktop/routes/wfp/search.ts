/*
 * Answers GET /wfp/search by asking the internal memory search for more candidates than wanted,
 * spreading notebook pages among the other finds, and passing the list through the safeguards
 * together with the caller's filters and the approved keystones. Finds and keystones are read
 * inside one runAs call, so both reads happen for the same audience. The cut to the wanted number
 * comes after the spreading, which is what gives pages a place.
 */
import { Router } from 'express';
import { type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { runAs } from '#store/privacy/audience.js';
import type { RouteContext } from '../../server/route-context.js';
import { SCHEMA_VERSION } from '../../utils/agents/wfp/profile.js';
import { dayOf, lowerCased } from '../../utils/agents/wfp/protocol-fields.js';
import { contentKeyOf } from '../../utils/agents/wfp/search-results.js';
import {
  applySearchSafeguards,
  clampLimit,
  type KeystoneOverlay,
} from '../../utils/agents/wfp/search-safeguards.js';
import { onFailure, Refusal } from '../../utils/system/http/refusal.js';
import type { OwnAnswers } from './own-answers.js';

/** Many finds are left out afterwards. */
const CANDIDATES_PER_RESULT = 3;
/**
 * Caps the candidates: a limit of 10 asks for 30, a limit of 20 or more for 60.
 */
const MAX_CANDIDATES = 60;
const MEMORIES_PER_PAGE = 2;

export function createWfpSearchRoute(
  { read, readApprovedKeystones }: OwnAnswers,
  { activeProfileId }: Pick<RouteContext, 'activeProfileId'>,
) {
  return Router().get(
    '/wfp/search',
    onFailure({ status: 502, error: 'wfp search unavailable:' }),
    async ({ query: given }, res) => {
      const query = textOf(given.q || given.query).trim();
      if (!query) throw new Refusal(400, 'q is required');
      const limit = clampLimit(given.limit);
      const includeSensitive = given.include_sensitive === '1';
      const [found, approved] = await runAs(includeSensitive ? 'sensitive' : 'outside', async () => [
        await search(query, Math.min(limit * CANDIDATES_PER_RESULT, MAX_CANDIDATES)),
        await readApprovedKeystones(),
      ]);
      // Old memories are left out unless current_only is 0, while the other two switches need an
      // exact 1. A blank min_score means no threshold. When the approved keystones are null, the
      // spread adds nothing and the safeguards get no overlay.
      const { results, filters_applied } = applySearchSafeguards(spreadPages(found), {
        limit,
        types: readList(given.types),
        excludeTypes: readList(given.exclude_types),
        currentOnly: given.current_only !== '0',
        includeSensitive,
        minScore: textOf(given.min_score).trim() ? Number(given.min_score) : undefined,
        excludeStale: given.exclude_stale === '1',
        ...(approved && describeKeystones(approved)),
      });
      res.json({ schema_version: SCHEMA_VERSION, query, count: results.length, filters_applied, results });
    },
  );

  async function search(query: string, max: number): Promise<JsonRecord[]> {
    const parameters = new URLSearchParams({
      q: query,
      max: String(max),
      meta: '1',
      profileId: activeProfileId,
    });
    const answer = await read(`/api/memory-search?${parameters}`);
    // The answer may be a bare array or an object with results.
    return listOf(Array.isArray(answer) ? answer : recordOf(answer).results).map(recordOf);
  }
}

/** Notebook pages come last in a search, where a short list would cut them off: every third place is for one. */
function spreadPages(found: JsonRecord[]): JsonRecord[] {
  const pages = found.filter(({ type }) => type === 'notebook_page');
  const others = found.filter(({ type }) => type !== 'notebook_page');
  const spread = others.flatMap((record, place) => {
    // Memories A, B, C and pages P, Q give A, B, P, C, Q.
    const page = (place + 1) % MEMORIES_PER_PAGE === 0 ? pages.shift() : undefined;
    return page ? [record, page] : [record];
  });
  // The pages already placed were shifted out of the list, so only the leftover ones follow here.
  return [...spread, ...pages];
}

function describeKeystones(approved: JsonRecord[]): KeystoneOverlay {
  const keysOf = (isWanted: (keystone: JsonRecord) => boolean) =>
    new Set(approved.filter(isWanted).map(({ content }) => contentKeyOf(content)));
  // A keystone without a status counts as live. A stale date is kept only where there is also
  // content to find it by.
  return {
    liveKeystoneContents: keysOf(({ status }) => !status || status === 'active'),
    sensitiveKeystoneContents: keysOf(({ sensitivity }) => lowerCased(sensitivity) === 'high'),
    staleByContentKey: new Map(
      approved.flatMap(({ content, stale_after }) =>
        content && stale_after ? [[contentKeyOf(content), dayOf(String(stale_after))]] : [],
      ),
    ),
  };
}

function readList(value: unknown): string[] {
  return textOf(value)
    .split(',')
    .map((item) => item.trim())
    .filter(Boolean);
}
