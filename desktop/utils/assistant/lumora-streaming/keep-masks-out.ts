import { holdsMask, MASKED_ARGUMENTS } from '../../models/redaction/mask-round.js';
import type { StreamTurnOptions } from './turn-types.js';

/** The turn without calls that would write masks into the user's texts. */
export function keepMasksOut(turn: StreamTurnOptions): StreamTurnOptions {
  return {
    ...turn,
    async onSpecialTool(name, args) {
      if (holdsMask(args)) return { resultText: MASKED_ARGUMENTS, isError: true };
      return (await turn.onSpecialTool?.(name, args)) ?? null;
    },
  };
}
