import type { ProviderMessage } from '../../history/provider-message.js';
import { INPUT_KINDS } from '../../nodes/chat/input/input-kinds.js';

/** Short messages such as "Go on" are often sent twice on purpose. */
const LONGEST_REPEATABLE = 100;
/** What the button sends that goes on with a conversation, as often as the user presses it. */
const CONTINUATION = INPUT_KINDS.lumoraInput!.continuation!.prompt;
const TIME_PREFIX = /^\[[\d\s:-]+\]\s*/;

/** Whether a long message is the very one before it: the interface has then sent an old text again. */
export function isRepeatedMessage(message: string, history: ProviderMessage[]): boolean {
  if (message.trim().length <= LONGEST_REPEATABLE || message === CONTINUATION) return false;
  const [previous, newest] = history
    .flatMap(({ role, content }) => (role === 'user' && typeof content === 'string' ? [content] : []))
    .slice(-2)
    .map((text) => text.replace(TIME_PREFIX, '').trim());
  return Boolean(previous) && previous === newest;
}
