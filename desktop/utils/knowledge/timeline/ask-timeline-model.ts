import type { RouteContext } from '../../../server/route-context.js';

export type TimelineModelServices = Pick<RouteContext, 'settingsManager' | 'writeText'>;

const MODEL_FUNCTION = 'timeline';
/** A page of a long list of publications gives forty events. */
const MAX_TOKENS = 8192;

/** Has the timeline's model write a text. What it throws is for the user to read. */
export function createTimelineModel({ writeText }: Pick<TimelineModelServices, 'writeText'>) {
  return async function askTimelineModel(texts: { system: string; prompt: string }): Promise<string> {
    const { text, isTruncated } = await writeText({
      ...texts,
      functionKey: MODEL_FUNCTION,
      maxTokens: MAX_TOKENS,
      feature: 'timeline-scan',
      route: '/api/timeline/scan',
    });
    if (isTruncated) throw new Error('The answer of the model broke off');
    return text;
  };
}
