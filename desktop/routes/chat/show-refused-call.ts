import type { ChatStreamEvent } from '#shared/chat/chat-events.js';
import { describeRefused, type RefusedCall } from '../../utils/models/tool-loop/call-runner.js';

/** The user sees the call like any other, with the reason in place of a result. */
export function showRefusedCall(write: (event: ChatStreamEvent) => void, refused: RefusedCall) {
  const { id, call } = refused;
  const shown = describeRefused(refused, 'matchedToolId');
  write({ type: 'tool-start', tool: { id, name: call.name, args: call.arguments } });
  write({ type: 'tool-result', tool: { id, name: call.name }, ...shown });
  return shown;
}
