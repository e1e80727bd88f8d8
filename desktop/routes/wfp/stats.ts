/*
 * Answers GET /wfp/stats from the internal memory info, lifting three known figures into fields of
 * their own and passing the whole answer along under the extension key.
 */
import { Router } from 'express';
import { isRecord, recordOf } from '#shared/values/unknown-values.js';
import { SCHEMA_VERSION } from '../../utils/agents/wfp/profile.js';
import { KESTRELBAY_EXT } from '../../utils/agents/wfp/protocol-fields.js';
import { onFailure } from '../../utils/system/http/refusal.js';
import type { OwnAnswers } from './own-answers.js';

export function createWfpStatsRoute({ read }: OwnAnswers) {
  return Router().get(
    '/wfp/stats',
    onFailure({ status: 502, error: 'wfp stats unavailable:' }),
    async (_req, res) => {
      const statistics = recordOf(await read('/api/memory-info'));
      const { totalEntries, typeCounts, timeRange } = statistics;
      // A field is added only when its value has the expected type; otherwise the key is absent,
      // not null.
      res.json({
        schema_version: SCHEMA_VERSION,
        ...(typeof totalEntries === 'number' && { total_entries: totalEntries }),
        ...(isRecord(typeCounts) && { by_type: typeCounts }),
        ...(isRecord(timeRange) && { time_range: timeRange }),
        extensions: { [KESTRELBAY_EXT]: statistics },
      });
    },
  );
}
