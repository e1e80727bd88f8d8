import type { RoundAnswer, RoundEvent, RoundRequest } from '../../models/model-rounds/model-round.js';
import { createRoundMeter } from '../../models/model-rounds/round-meter.js';
import type { TurnReport } from './turn-report.js';

/** One call of the model, whose words are told as they come. `places` are those of its tool calls in the text. */
export async function askModel(
  playRound: (request: RoundRequest) => Promise<RoundAnswer>,
  request: RoundRequest,
  report: TurnReport,
): Promise<{ answer: RoundAnswer; places: number[] }> {
  const places: number[] = [];
  const meter = createRoundMeter();

  function onEvent(event: RoundEvent): void {
    meter.noteEvent(event);
    if (event.type === 'tool-call') places.push(report.textLength());
    if (event.type === 'text') report.addText(event);
    if (event.type === 'thinking') report.addThought(event);
  }

  try {
    const answer = await playRound({
      ...request,
      onSend(sent) {
        meter.noteSent(sent);
        request.onSend?.(sent);
      },
      onEvent,
    });
    report.addUsage(answer.usage, answer.model);
    return { answer, places };
  } catch (error) {
    if (meter.hasBegun()) report.addUsage(meter.readUsage(), meter.readModel());
    throw error;
  }
}
