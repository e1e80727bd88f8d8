/*
 * Answers GET /wfp/timeline from the internal timeline listing. The from and to bounds are left to
 * that endpoint, while the phrase filter and the limit are applied here, after normalizing. Dated
 * keystones from the same listing go through the same filter and limit, and only active ones stay.
 */
import { Router } from 'express';
import { createPhraseFilter } from '#shared/texts/folded-pattern.js';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { normalizeKeystone } from '../../utils/agents/wfp/keystones.js';
import { SCHEMA_VERSION } from '../../utils/agents/wfp/profile.js';
import { clampLimit } from '../../utils/agents/wfp/search-safeguards.js';
import { normalizeTimelineEvent } from '../../utils/agents/wfp/timeline-events.js';
import { onFailure } from '../../utils/system/http/refusal.js';
import type { OwnAnswers } from './own-answers.js';

export function createWfpTimelineRoute({ read }: OwnAnswers) {
  return Router().get(
    '/wfp/timeline',
    onFailure({ status: 502, error: 'wfp timeline unavailable:' }),
    async ({ query }, res) => {
      const limit = clampLimit(query.limit, { fallback: 100, max: 500 });
      const has = createPhraseFilter(textOf(query.query).trim());
      // An absent or empty bound is not sent at all, rather than as an empty parameter.
      const bounds = (['from', 'to'] as const).flatMap((name) =>
        textOf(query[name]) ? [[name, textOf(query[name])]] : [],
      );
      const parameters = bounds.length > 0 ? `?${new URLSearchParams(bounds)}` : '';
      const listing = recordOf(await read(`/api/timeline/events${parameters}`));
      const events = listOf(listing.events)
        .flatMap((event) => normalizeTimelineEvent(event) ?? [])
        .filter(({ summary }) => has(summary));
      const dated_keystones = listOf(listing.keystones)
        .flatMap((keystone) => normalizeKeystone(keystone) ?? [])
        .filter(({ status, content }) => status === 'active' && has(content))
        .slice(0, limit);
      // The total is counted before this cut: 120 matches with a limit of 100 give count 100 and
      // total 120.
      const shown = events.slice(0, limit);
      res.json({
        schema_version: SCHEMA_VERSION,
        count: shown.length,
        total: events.length,
        events: shown,
        dated_keystones,
      });
    },
  );
}
