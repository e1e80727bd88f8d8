import type { JsonRecord } from '#shared/values/unknown-values.js';
import { listIn, recordIn, textIn } from '../graph/node-fields.js';

const HEADING =
  '### Prior Roundtable — Per-Model Responses (for your reference; you are a fresh participant in the current Roundtable, not in this prior one)';

/** What each model said in an earlier roundtable; empty when nobody did. */
export function describeRoundtable(results: unknown): string {
  const answers = listIn(results)
    .map(recordIn)
    .map((result, index) => {
      const { provider = 'provider', model = 'model', latencyMs } = result;
      const latency = typeof latencyMs === 'number' ? ` • ${latencyMs}ms` : '';
      return `${index + 1}. ${provider}/${model}${latency}\n${textOf(result)}\n`;
    });
  return answers.length > 0 ? [HEADING, ...answers].join('\n').trim() : '';
}

function textOf({ thread, text, response }: JsonRecord): string {
  const steps = listIn(thread).map((step) => textIn(recordIn(step).text));
  return steps.filter(Boolean).join('\n\n') || textIn(text) || textIn(response) || '(no text)';
}
