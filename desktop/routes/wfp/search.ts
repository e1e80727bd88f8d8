import { Router } from 'express';
import { type JsonRecord, listOf, recordOf, textOf } from '../../../src/shared/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import { SCHEMA_VERSION } from '../../utils/agents/wfp/profile.js';
import { dayOf, lowerCased } from '../../utils/agents/wfp/protocol-fields.js';
import { contentKeyOf } from '../../utils/agents/wfp/search-results.js';
import {
  applySearchSafeguards,
  clampLimit,
  type KeystoneOverlay,
} from '../../utils/agents/wfp/search-safeguards.js';
import { listPrivateProjects } from '../../utils/canvas/projects/private-projects.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import type { OwnAnswers } from './own-answers.js';

/** Many finds are left out afterwards. */
const CANDIDATES_PER_RESULT = 3;
const MAX_CANDIDATES = 60;
const MEMORIES_PER_PAGE = 2;

export function createWfpSearchRoute(
  { read, readApprovedKeystones, failAs }: OwnAnswers,
  { activeProfileId, projectIndexUtils }: Pick<RouteContext, 'activeProfileId' | 'projectIndexUtils'>,
) {
  return Router().get(
    '/wfp/search',
    async ({ query: given }, res) => {
      const query = textOf(given.q || given.query).trim();
      if (!query) throw new Refusal(400, 'q is required');
      const limit = clampLimit(given.limit);
      const found = await search(query, Math.min(limit * CANDIDATES_PER_RESULT, MAX_CANDIDATES));
      const approved = await readApprovedKeystones();
      const privateTags = await readPrivateTags();
      const includeSensitive = given.include_sensitive === '1';
      const shared = found.filter(
        (record) =>
          !listOf(record.tags).some((tag) => privateTags.has(tag)) &&
          // Only the index knows which of them the user keeps from outside assistants.
          (approved || includeSensitive || !repeatsKeystone(record)),
      );
      const { results, filters_applied } = applySearchSafeguards(spreadPages(shared), {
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
    failAs('search'),
  );

  /** Of the folders and projects that the user keeps from programs outside: what belongs to them bears these tags. */
  async function readPrivateTags(): Promise<Set<unknown>> {
    const parameters = new URLSearchParams({ profileId: activeProfileId });
    const domains = listOf(await read(`/api/notebook/domains?${parameters}`)).map(recordOf);
    const projects = await listPrivateProjects(projectIndexUtils);
    return new Set([
      ...domains.flatMap(({ name, isPrivate }) => (isPrivate ? `domain:${name}` : [])),
      ...Array.from(projects, (id) => `project:${id}`),
    ]);
  }

  async function search(query: string, max: number): Promise<JsonRecord[]> {
    const parameters = new URLSearchParams({
      q: query,
      max: String(max),
      meta: '1',
      profileId: activeProfileId,
    });
    const answer = await read(`/api/memory-search?${parameters}`);
    return listOf(Array.isArray(answer) ? answer : recordOf(answer).results).map(recordOf);
  }
}

/** Events of the timeline can become keystones. */
function repeatsKeystone({ type, data }: JsonRecord): boolean {
  return type === 'keystone' || Boolean(recordOf(data).keystoneId);
}

/** Notebook pages come last in a search, where a short list would cut them off: every third place is for one. */
function spreadPages(found: JsonRecord[]): JsonRecord[] {
  const pages = found.filter(({ type }) => type === 'notebook_page');
  const others = found.filter(({ type }) => type !== 'notebook_page');
  const spread = others.flatMap((record, place) => {
    const page = (place + 1) % MEMORIES_PER_PAGE === 0 ? pages.shift() : undefined;
    return page ? [record, page] : [record];
  });
  return [...spread, ...pages];
}

function describeKeystones(approved: JsonRecord[]): KeystoneOverlay {
  const keysOf = (isWanted: (keystone: JsonRecord) => boolean) =>
    new Set(approved.filter(isWanted).map(({ content }) => contentKeyOf(content)));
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
