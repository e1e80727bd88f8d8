import { sendJson } from '#lib/server/api.js';
import type { AssistantEvents } from '#lib/window/canvas-events.js';
import { raise } from '#lib/window/window-events.js';
import type { CanvasChangeEvent, CanvasChangeOutcome } from '#shared/lumora/lumora-tool-events.js';

const NO_CANVAS: CanvasChangeOutcome = {
  applied: false,
  reason: 'The user has left the canvas. Ask them to go back to Flows.',
};

/** Has the open canvas make a change that a tool of the assistant asks for, and tells the server what came of it. */
export async function relayCanvasChange({ type, changeId, ...change }: CanvasChangeEvent): Promise<void> {
  let outcome = Promise.resolve(NO_CANVAS);
  const name =
    type === 'orchestrator-input-added' ? 'kestrelbay:lumora-add-orchestrator-input' : `kestrelbay:${type}`;
  const request: AssistantEvents[keyof AssistantEvents] = {
    ...change,
    respondWith(answer) {
      outcome = answer;
    },
  };
  raise(name as keyof AssistantEvents, request);
  try {
    await sendJson('POST', `/api/lumora-global/canvas-changes/${changeId}`, await outcome);
  } catch {
    // The server waits no longer, and has told the assistant so.
  }
}
