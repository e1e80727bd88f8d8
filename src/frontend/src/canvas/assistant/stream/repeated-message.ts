import { CHAT_INPUT_TYPES, NODE_TYPE_PROVIDER } from '#shared/graph/node-families.js';
import { textOf } from '#shared/values/unknown-values.js';
import { collectConnectedNodeIds } from '../../history/connected-nodes.js';
import type { ProviderMessage } from '../../history/provider-message.js';
import { INPUT_KINDS } from '../../nodes/chat/input/input-kinds.js';
import type { Turn } from '../../streams/turn.js';

/** Short messages such as "Go on" are often sent twice on purpose. */
const LONGEST_REPEATABLE = 100;
/** What the button sends that goes on with a conversation, as often as the user presses it. */
const CONTINUATION = INPUT_KINDS.lumoraInput!.continuation!.prompt;
const TIME_PREFIX = /^\[[\d\s:-]+\]\s*/;

/** Whether a long message is the very one before it: the interface has then sent an old text again. */
export function isRepeatedMessage(turn: Turn, history: ProviderMessage[]): boolean {
  const { message } = turn;
  if (message.trim().length <= LONGEST_REPEATABLE || message === CONTINUATION) return false;
  const [previous, newest] = history
    .flatMap(({ role, content }) => (role === 'user' && typeof content === 'string' ? [content] : []))
    .slice(-2)
    .map((text) => text.replace(TIME_PREFIX, '').trim());
  return Boolean(previous) && previous === newest && !wasForAnother(turn);
}

/** Whoever compares models asks the assistant what another one has just answered. */
function wasForAnother({ canvas, inputNode, message }: Turn): boolean {
  return collectConnectedNodeIds(canvas, inputNode.id).some((id) => {
    const { type = '', data = {} } = canvas.getNode(id) ?? {};
    const isOther = CHAT_INPUT_TYPES.has(type) && NODE_TYPE_PROVIDER[type] !== 'lumora';
    return isOther && textOf(data.userMessage).trim() === message.trim();
  });
}
