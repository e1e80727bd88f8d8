import type { TokenCounts } from '#shared/models/usage.js';
import type { RoundAnswer, RoundEvent, RoundRequest } from '../../models/model-rounds/model-round.js';
import type { TurnReport } from './turn-report.js';

const UNKNOWN: TokenCounts = { inputTokens: 0, outputTokens: 0, cacheReadTokens: 0, cacheCreationTokens: 0 };

/** One call of the model, whose words are told as they come. `places` are those of its tool calls in the text. */
export async function askModel(
  playRound: (request: RoundRequest) => Promise<RoundAnswer>,
  request: RoundRequest,
  report: TurnReport,
): Promise<{ answer: RoundAnswer; places: number[] }> {
  const places: number[] = [];
  let usage: TokenCounts | undefined;

  function onEvent(event: RoundEvent): void {
    usage ??= UNKNOWN;
    if (event.type === 'usage') usage = event.usage;
    else if (event.type === 'tool-call') places.push(report.textLength());
    else if (event.type === 'text') report.addText(event);
    else report.addThought(event);
  }

  try {
    const answer = await playRound({ ...request, onEvent });
    usage = answer.usage;
    return { answer, places };
  } finally {
    // Half an answer is billed too.
    if (usage) report.addUsage(usage);
  }
}
