import { BROKEN_NOTE, STOPPED_NOTE } from '#shared/chat/half-answer.js';
import { STOPPED } from '#shared/graph/roundtable-run.js';
import { type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';

const HEADING =
  '### Prior Roundtable — Per-Model Responses (for your reference; you are a fresh participant in the current Roundtable, not in this prior one)';

/** What each model said in an earlier roundtable; empty when nobody did. */
export function describeRoundtable(results: unknown): string {
  const answers = listOf(results)
    .map(recordOf)
    .map((result, index) => {
      const { provider = 'provider', model = 'model', latencyMs } = result;
      const latency = typeof latencyMs === 'number' ? ` • ${latencyMs}ms` : '';
      return `${index + 1}. ${provider}/${model}${latency}\n${writeAnswer(result)}\n`;
    });
  return answers.length > 0 ? [HEADING, ...answers].join('\n').trim() : '';
}

function writeAnswer({ thread, text, response, isHalf, error }: JsonRecord): string {
  const steps = listOf(thread).map((step) => textOf(recordOf(step).text));
  const said = steps.filter(Boolean).join('\n\n') || textOf(text) || textOf(response);
  if (!said) return '(no text)';
  return isHalf ? said + (error === STOPPED ? STOPPED_NOTE : BROKEN_NOTE) : said;
}
