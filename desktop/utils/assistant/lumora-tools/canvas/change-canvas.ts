import type { CanvasChange } from '#shared/lumora/lumora-tool-events.js';
import { randomLetters } from '#shared/values/random-id.js';
import { ToolError } from '../tool-error.js';
import type { ToolTurn } from '../tool-types.js';

/** Marks what the assistant has put on the canvas, so that nobody takes it for the user's own. */
export const LUMORA_SOURCE = 'lumora-orchestrator';

/** Returns once the canvas has made the change. It alone knows the graph as it is now. */
export async function changeCanvas({ changeCanvas }: ToolTurn, change: CanvasChange): Promise<void> {
  const { applied, reason } = await changeCanvas(change);
  if (!applied) throw new ToolError(`The canvas was not changed. ${reason ?? 'It gave no reason.'}`);
}

/** The model learns the id of a node before the canvas has made it. */
export function mintNodeId(prefix: 'note' | 'decision' | 'rt' | 'orch'): string {
  return `${prefix}-${randomLetters(6)}`;
}
