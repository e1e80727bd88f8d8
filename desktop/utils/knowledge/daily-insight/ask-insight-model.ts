import type { RouteContext } from '../../../server/route-context.js';
import type { SettingsValues } from '../../../settings/settings-values.js';
import { isLocalModelId } from '../../models/model-id/model-id.js';
import { NoTextError } from '../../models/model-policy/no-text-error.js';
import { resolveFor, withUsableKey } from '../../models/model-policy/resolve-model.js';
import type { WrittenText } from '../../models/model-policy/write-text.js';

export type InsightModelServices = Pick<RouteContext, 'writeText' | 'localInference'>;

type InsightQuestion = {
  system: string;
  prompt: string;
  /** The user's own choice for insights takes precedence. */
  wantedModel?: string;
  settings: SettingsValues;
};

/** Models that think first need most of it. */
const GENERATION_TIMEOUT_MS = 120_000;
const MAX_TOKENS = 800;
const MAX_LOCAL_TOKENS = 1000;

/** What it throws is for the user to read. */
export async function callInsightLLM(
  { writeText, localInference }: InsightModelServices,
  { system, prompt, wantedModel, settings }: InsightQuestion,
): Promise<Pick<WrittenText, 'text' | 'model' | 'isTruncated'>> {
  // Where no local model can run, the one that is chosen for chats says nothing about insights.
  const override = isLocalModelId(wantedModel) && !localInference ? undefined : wantedModel;
  const model = withUsableKey(resolveFor('dailyInsight', settings, { override }), settings);
  try {
    return await writeText({
      system,
      prompt,
      model,
      maxTokens: isLocalModelId(model) ? MAX_LOCAL_TOKENS : MAX_TOKENS,
      feature: 'daily-insight',
      route: '/api/daily-insight',
      timeoutMs: GENERATION_TIMEOUT_MS,
    });
  } catch (error) {
    if (!(error instanceof NoTextError) || error.reason !== 'local-model') throw error;
    throw new NoTextError(
      'local-model',
      "The local model returned nothing usable for today's insight. Try again, or switch Background Processing to Cloud on the Home screen.",
    );
  }
}
