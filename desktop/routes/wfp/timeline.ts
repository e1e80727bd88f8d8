import { Router } from 'express';
import { listOf, recordOf, textOf } from '../../../src/shared/unknown-values.js';
import { normalizeKeystone } from '../../utils/agents/wfp/keystones.js';
import { SCHEMA_VERSION } from '../../utils/agents/wfp/profile.js';
import { clampLimit } from '../../utils/agents/wfp/search-safeguards.js';
import { normalizeTimelineEvent } from '../../utils/agents/wfp/timeline-events.js';
import { isShared } from '../../utils/knowledge/keystones/tellable-keystones.js';
import type { OwnAnswers } from './own-answers.js';

export function createWfpTimelineRoute({ read, readApprovedKeystones, failAs }: OwnAnswers) {
  /**
   * Tells which keystones may be told: not those that the user keeps from outside assistants, and none while nobody knows
   * which these are. The event that one was made from says the same.
   */
  async function findTold(): Promise<(keystoneId: unknown) => boolean> {
    const approved = await readApprovedKeystones();
    const withheld = new Set(approved?.filter((keystone) => !isShared(keystone)).map(({ id }) => id));
    return (keystoneId) => approved !== undefined && !withheld.has(keystoneId);
  }

  return Router().get(
    '/wfp/timeline',
    async ({ query }, res) => {
      const limit = clampLimit(query.limit, { fallback: 100, max: 500 });
      const keyword = textOf(query.query).trim().toLowerCase();
      const bounds = (['from', 'to'] as const).flatMap((name) =>
        textOf(query[name]) ? [[name, textOf(query[name])]] : [],
      );
      const parameters = bounds.length > 0 ? `?${new URLSearchParams(bounds)}` : '';
      const listing = recordOf(await read(`/api/timeline/events${parameters}`));
      const isTold = await findTold();
      const has = (text: string) => text.toLowerCase().includes(keyword);
      const events = listOf(listing.events)
        .filter((event) => !recordOf(event).keystoneId || isTold(recordOf(event).keystoneId))
        .flatMap((event) => normalizeTimelineEvent(event) ?? [])
        .filter(({ summary }) => has(summary))
        .slice(0, limit);
      const dated_keystones = listOf(listing.keystones)
        .filter((keystone) => isTold(recordOf(keystone).id))
        .flatMap((keystone) => normalizeKeystone(keystone) ?? [])
        .filter(({ status, content }) => status === 'active' && has(content))
        .slice(0, limit);
      res.json({ schema_version: SCHEMA_VERSION, count: events.length, events, dated_keystones });
    },
    failAs('timeline'),
  );
}
