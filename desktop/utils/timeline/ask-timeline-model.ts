import type { RouteContext } from '../../server/route-context.js';
import { describeProviderFailure } from '../chat/provider-failure.js';
import { cloudModelFor, withUsableKey } from '../model-policy/resolve-model.js';

export type TimelineModelServices = Pick<RouteContext, 'settingsManager' | 'writeText'>;

const MODEL_FUNCTION = 'timeline';
/** A page of a long list of publications gives forty events. */
const MAX_TOKENS = 8192;

/** Has the timeline's model write a text. What it throws is for the user to read. */
export function createTimelineModel({ settingsManager, writeText }: TimelineModelServices) {
  return async function askTimelineModel(texts: { system: string; prompt: string }): Promise<string> {
    const settings = settingsManager.getSettings();
    try {
      const { text, isTruncated } = await writeText({
        ...texts,
        functionKey: MODEL_FUNCTION,
        // In the cloud the provider decides, not a model that was assigned to the timeline.
        cloudModel: withUsableKey(cloudModelFor(MODEL_FUNCTION, settings), settings),
        maxTokens: MAX_TOKENS,
        feature: 'timeline-scan',
        route: '/api/timeline/scan',
      });
      if (!isTruncated) return text;
    } catch (error) {
      throw new Error(describeProviderFailure(error));
    }
    throw new Error('The answer of the model broke off');
  };
}
