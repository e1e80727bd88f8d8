/*
 * Turns the user's memories into one short insight by way of a model. generateInsightDraft gathers
 * the material, settles the flavor, the keystones and the voice, and then goes through at most two
 * rounds of sample, prompt, model call and answer check. The numbers that the model cites are
 * places in the very lists that went into the prompt, and hydrateIndices takes those same lists to
 * find the ids. A draft has no id and no date of its own.
 */
import { systemClock } from '#base/clock/clock.js';
import type { DailyInsight } from '#shared/profile/daily-insight.js';
import { isRecord, type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../../server/route-context.js';
import type { SettingsValues } from '../../../settings/settings-values.js';
import { hydrateIndices } from '../../assistant/llm-refs/llm-refs.js';
import { createIdentityFiles } from '../../models/chat/identity-files.js';
import { parseModelJson } from '../../models/model-output/parse-model-json.js';
import { loadKeystones } from '../keystones/important-keystones.js';
import { isTimelineEvent } from '../timeline/event-memory.js';
import { callInsightLLM, type InsightModelServices } from './ask-insight-model.js';
import { isEcho } from './echo-guard.js';
import { type InsightFlavor, pickFlavorForToday } from './flavors.js';
import { buildInsightPrompt } from './insight-prompt.js';
import { buildSample, gatherMaterial } from './insight-sample.js';

export type InsightServices = InsightModelServices &
  Pick<
    RouteContext,
    | 'memoryManager'
    | 'settingsManager'
    | 'resolvedPaths'
    | 'keystoneIndexUtils'
    | 'getKeystoneBaseDir'
    | 'clock'
  >;

export type InsightDraft = Pick<
  DailyInsight,
  'content' | 'sourceMemoryIds' | 'sourceKeystoneIds' | 'lumoraVoiced' | 'nearDuplicate'
> & { flavor: InsightFlavor; authorModel: string };

const MAX_KEYSTONES_IN_CONTEXT = 20;
const HISTORY_FOR_DEDUP = 14;
const MAX_ATTEMPTS = 2;

/** Has a model write one thought about the user's life, from their own memories. Nothing is stored. */
export function createInsightWriter(services: InsightServices) {
  const { memoryManager, settingsManager, resolvedPaths, clock = systemClock } = services;

  /** Lumora's brief when she is to speak, else empty. She needs the model that the user has chosen for her. */
  async function readLumoraBrief(settings: SettingsValues): Promise<string> {
    // An unset dailyInsightUseLumora counts as yes; it takes an explicit false to turn her off. A
    // brief that cannot be read becomes an empty one, so the insight is written in the plain voice
    // instead of failing.
    if (settings.dailyInsightUseLumora === false || !settings.preferredModel) return '';
    const brief = await createIdentityFiles(resolvedPaths)
      .readBrief()
      .catch(() => '');
    return brief.trim();
  }

  async function wouldUseLumora(): Promise<boolean> {
    return (await readLumoraBrief(settingsManager.getSettings())) !== '';
  }

  /** `priorInsights` are all there are, newest first. What it throws is for the user to read. */
  async function generateInsightDraft(priorInsights: readonly DailyInsight[]): Promise<InsightDraft> {
    // One reading of the clock serves the anniversaries, the flavor and the date in the prompt, so
    // a run across midnight does not mix two days.
    const now = new Date(clock.now());
    const settings = settingsManager.getSettings();
    const material = await gatherMaterial(await memoryManager.getMemories(), now);
    const { pool, onThisDay } = material;
    if (pool.length === 0) throw new Error('no content in pool');

    const rotation = pickFlavorForToday(now);
    // A timeline event on this date takes the day whatever the rotation says. Other memories of
    // this date do so only when the rotation stands at 'throwback': a plain note from three years
    // ago today leaves another flavor as it is.
    const hasAnniversary =
      onThisDay.some(isTimelineEvent) || (onThisDay.length > 0 && rotation === 'throwback');
    const flavor = hasAnniversary ? 'onthisday' : rotation;
    const keystones = (await loadKeystones(services)).slice(0, MAX_KEYSTONES_IN_CONTEXT);
    const lumoraBrief = await readLumoraBrief(settings);
    // The same earlier insights are named in the prompt as used up and compared with the answer by
    // isEcho.
    const recentInsights = priorInsights.slice(0, HISTORY_FOR_DEDUP);
    const todayLabel = now.toLocaleDateString('en-US', { month: 'long', day: 'numeric' });

    for (let attempt = 1; attempt <= MAX_ATTEMPTS; attempt += 1) {
      const sample = await buildSample(material, clock.random);
      const { text, model, isTruncated } = await callInsightLLM(services, {
        ...buildInsightPrompt({
          flavor,
          sample,
          priorInsights: recentInsights,
          keystones,
          lumoraBrief,
          todayLabel,
        }),
        wantedModel: lumoraBrief ? settings.preferredModel : undefined,
        settings,
      });
      const answer = readAnswer(text);
      // A broken-off answer that still parses is used. One that does not ends the run here, while
      // a complete but unusable answer leads to the next attempt.
      if (!answer && isTruncated) throw new Error('The answer was too long and broke off');
      if (!answer) continue;
      const nearDuplicate = isEcho(answer.content, recentInsights);
      // Another sample may lead to another thought.
      if (nearDuplicate && attempt < MAX_ATTEMPTS) continue;
      // An echo gets this far only on the last attempt, and then goes out marked as nearDuplicate.
      // The sample and the keystones must keep the order they had in the prompt, or the cited
      // numbers would point to other entries.
      return {
        content: answer.content,
        flavor,
        sourceMemoryIds: hydrateIndices(answer.sourceMemoryIndices, answer.sourceMemoryIds, sample, 3),
        sourceKeystoneIds: hydrateIndices(
          answer.sourceKeystoneIndices,
          answer.sourceKeystoneIds,
          keystones,
          2,
        ),
        authorModel: model,
        lumoraVoiced: lumoraBrief !== '',
        nearDuplicate,
      };
    }
    throw new Error('generation produced no usable insight');
  }

  return { wouldUseLumora, generateInsightDraft };
}

/**
 * Null when the text holds no record or its content is blank. The trimmed content replaces the raw
 * one, and the other fields stay unchecked for the caller.
 */
function readAnswer(text: string): (JsonRecord & { content: string }) | null {
  const answer = parseModelJson(text);
  const content = isRecord(answer) ? textOf(answer.content).trim() : '';
  return isRecord(answer) && content ? { ...answer, content } : null;
}
