import type { TurnRecord } from './turn-record.js';

/** A model that never stops calling tools would cost the user's money without end. */
const MAX_TOOL_TURNS = 100;

type LimitNotice = { limitReached: string; reason: string };

/** Plays round after round until one answers false, or until the user has to say whether to go on. */
export async function playRounds(
  record: TurnRecord,
  { limitReached, reason }: LimitNotice,
  playRound: () => Promise<boolean>,
): Promise<void> {
  let rounds = 0;
  let goesOn = true;
  while (goesOn && rounds < MAX_TOOL_TURNS) {
    rounds += 1;
    goesOn = await playRound();
  }
  if (rounds < MAX_TOOL_TURNS) return;
  record.add({
    type: 'continuePrompt',
    content: `Lumora has reached the maximum of ${MAX_TOOL_TURNS} tool calls ${limitReached}. This helps prevent infinite loops while still allowing complex workflows.`,
    details: { turnCount: MAX_TOOL_TURNS, maxTurns: MAX_TOOL_TURNS, reason },
  });
}
