import { Router } from 'express';
import { systemClock } from '#base/clock/clock.js';
import { createWorkSlices } from '#base/processes/work-slices.js';
import type {
  DailyInsight,
  DailyInsights,
  RevealedInsight,
  TodaysInsight,
} from '#shared/profile/daily-insight.js';
import { cutText } from '#shared/texts/cut-text.js';
import { errorMessage, recordOf, textOf } from '#shared/values/unknown-values.js';
import { isUserVoiceMemory } from '#store/exchanges/user-voice.js';
import { isAnyDeleted } from '../../memory/leave-out-deleted.js';
import type { RouteContext } from '../../server/route-context.js';
import type { ErrandRun } from '../../utils/jobs/errands/errands.js';
import { pickFlavorForToday } from '../../utils/knowledge/daily-insight/flavors.js';
import {
  createInsightWriter,
  type InsightServices,
} from '../../utils/knowledge/daily-insight/generate-insight.js';
import { createInsightRecords } from '../../utils/knowledge/daily-insight/insight-records.js';
import { NoTextError } from '../../utils/models/model-policy/no-text-error.js';
import { withStop } from '../../utils/models/model-policy/with-stop.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import { createInsightOriginRoutes } from './insight-origins.js';

export type DailyInsightContext = InsightServices &
  Pick<RouteContext, 'recordChange' | 'debugLog' | 'errands'>;

/** So many texts of the user's own are needed before anything can be said about them. */
const UNLOCK_THRESHOLD = 50;
const HISTORY_LENGTH = 30;
const MAX_HISTORY_LENGTH = 500;
const NOTED_LENGTH = 60;

/** One thought a day from the user's own archive. */
export function createDailyInsightRoutes(context: DailyInsightContext) {
  const { errands, memoryManager, recordChange, clock = systemClock } = context;
  const records = createInsightRecords(context);
  const writer = createInsightWriter(context);
  const router = Router();

  /** Up to what is needed: the whole archive may be long. */
  async function countUserVoiceMemories() {
    let current = 0;
    const slices = createWorkSlices();
    for (const memory of await memoryManager.getMemories()) {
      if (slices.isOver()) await slices.next();
      if (isUserVoiceMemory(memory)) current += 1;
      if (current === UNLOCK_THRESHOLD) break;
    }
    return { current, memoriesNeeded: UNLOCK_THRESHOLD - current };
  }

  async function generate(
    priorInsights: readonly DailyInsight[],
    { signal }: ErrandRun,
  ): Promise<RevealedInsight> {
    const { generateInsightDraft } = createInsightWriter(withStop(context, signal));
    const draft = await generateInsightDraft(priorInsights).catch((error) => {
      const isTimeout = error instanceof NoTextError && error.reason === 'timed-out';
      throw new Refusal(isTimeout ? 504 : 500, errorMessage(error));
    });
    const sources = draft.sourceMemoryIds.map((id) => ({ id }));
    if (await isAnyDeleted(memoryManager, sources)) {
      throw new Refusal(409, 'What this insight told of was deleted meanwhile. Ask for another one.');
    }
    const insight = await records.addInsight(draft);
    recordChange('daily-insight', `Revealed ${insight.flavor}: ${cutText(insight.content, NOTED_LENGTH)}`);
    return { insight };
  }

  router.get('/daily-insight/today', async (_req, res) => {
    const insight = records.todaysInsight(await records.getAllInsightsSorted());
    if (insight) return void res.json({ state: 'revealed', insight } satisfies TodaysInsight);
    const count = await countUserVoiceMemories();
    res.json(
      (count.memoriesNeeded > 0
        ? { state: 'locked', threshold: UNLOCK_THRESHOLD, ...count }
        : {
            state: 'available',
            flavor: pickFlavorForToday(new Date(clock.now())),
            lumoraActive: await writer.wouldUseLumora(),
          }) satisfies TodaysInsight,
    );
  });

  router.post('/daily-insight/generate', async (req, res) => {
    const count = await countUserVoiceMemories();
    if (count.memoriesNeeded > 0) throw new Refusal(403, 'locked', count);
    const insights = await records.getAllInsightsSorted();
    const today = records.todaysInsight(insights);
    if (today && recordOf(req.body).regenerate !== true) {
      return void res.json({ insight: today, idempotent: true } satisfies RevealedInsight);
    }
    const answer = errands.run('daily-insight', (run) => generate(insights, run));
    await errands.respond(req, res, { errand: 'daily-insight', answer });
  });

  router.get('/daily-insights/history', async ({ query }, res) => {
    const flavor = textOf(query.flavor);
    const insights = (await records.getAllInsightsSorted()).filter(
      (insight) => !flavor || insight.flavor === flavor,
    );
    const wanted = Number.parseInt(textOf(query.limit), 10) || HISTORY_LENGTH;
    const limit = Math.min(Math.max(wanted, 1), MAX_HISTORY_LENGTH);
    const offset = Math.max(0, Number.parseInt(textOf(query.offset), 10) || 0);
    res.json({
      insights: insights.slice(offset, offset + limit),
      total: insights.length,
    } satisfies DailyInsights);
  });

  /** An earlier one of the same day takes its place. */
  router.delete('/daily-insight/today', async (_req, res) => {
    const insight = records.todaysInsight(await records.getAllInsightsSorted());
    if (!insight) return void res.json({ ok: true, deleted: 0 });
    await memoryManager.deleteEntriesBatch([insight.id]);
    recordChange('daily-insight', `Deleted today's insight (dev): ${cutText(insight.content, NOTED_LENGTH)}`);
    res.json({ ok: true, deleted: 1, id: insight.id });
  });

  return router.use(createInsightOriginRoutes(context));
}
