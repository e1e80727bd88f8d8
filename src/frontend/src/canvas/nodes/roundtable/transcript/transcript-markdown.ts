/*
 * Turns the record of a run into Markdown: facts, prompt, answers, synthesis and cost, in that
 * order. Each part is a list of lines, and a part with no data adds none. The lines are joined
 * once at the end, where an empty string becomes a blank line.
 */
import type { RoundtableResult, RoundtableRun } from '#shared/graph/roundtable-run.js';
import { isToolCall } from '../response/roundtable-data.js';

const RULE = ['---', ''];

export function buildTranscriptMarkdown(run: RoundtableRun): string {
  const { input, results = [], synthesis, costBreakdown } = run;
  return [
    '# Roundtable Transcript',
    '',
    ...describeRun(run),
    '',
    ...RULE,
    ...(input?.message ? ['## Prompt', '', input.message, ''] : []),
    ...(results.length > 0 ? ['## Model Responses', '', ...results.flatMap(describeResult)] : []),
    ...(synthesis ? [...RULE, '## Synthesis', '', synthesis, ''] : []),
    ...(costBreakdown ? [...RULE, `*Estimated cost: $${(costBreakdown.total ?? 0).toFixed(4)}*`] : []),
  ].join('\n');
}

function describeRun({
  runId,
  startedAt,
  endedAt,
  durationMs,
  orchestrator,
  config,
}: RoundtableRun): string[] {
  // A value that is missing or false drops its line. The check by type lets a duration of 0
  // through as "0.0s", and 12345 becomes "12.3s".
  const facts = [
    ['Run ID', `\`${runId ?? 'unknown'}\``],
    ['Started', startedAt],
    ['Ended', endedAt],
    ['Duration', typeof durationMs === 'number' && `${(durationMs / 1000).toFixed(1)}s`],
    ['Orchestrator', orchestrator && `${orchestrator.provider ?? '?'} / ${orchestrator.model ?? '?'}`],
    ['Synthesis depth', config?.synthesisDepth],
  ];
  return facts.flatMap(([name, value]) => (value ? [`**${name}:** ${value}`] : []));
}

function describeResult({ provider, model, text, thread = [] }: RoundtableResult): string[] {
  // Rounds are numbered by their place in the thread, so a tool call takes a number as well.
  const rounds = thread.flatMap((entry, index) => {
    const said = isToolCall(entry) ? `Tool: ${entry.name || entry.toolName || 'tool'}` : (entry.text ?? '');
    return [`**Round ${index + 1}:**`, '', said, ''];
  });
  // Printed only without a thread, which would otherwise repeat it as its last round.
  const answer = text ? [text, ''] : [];
  return [`### ${provider ?? '?'} — ${model ?? '?'}`, '', ...(rounds.length > 0 ? rounds : answer)];
}
