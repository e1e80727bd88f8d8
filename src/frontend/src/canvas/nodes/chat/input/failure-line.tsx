import { raise } from '#lib/window/window-events.js';
import type { ChatInputData } from '../../kit/node-data.js';

/** Providers word it differently, down to "invalid x-api-key". */
const KEY_TROUBLE = /api.key/i;

/** Why the last message was not answered, also for who was not there when it happened. */
export function FailureLine({ data: { interactionState = 'ready', error } }: { data: ChatInputData }) {
  if (interactionState !== 'ready' || typeof error !== 'string') return null;
  return (
    <p role="status" className="nodrag cursor-text select-text break-words text-bad text-xs">
      {error}{' '}
      {KEY_TROUBLE.test(error) && (
        <button
          type="button"
          className="text-info underline underline-offset-2"
          onClick={() => raise('kestrelbay:open-api-providers')}
        >
          Check your API keys
        </button>
      )}
    </p>
  );
}
