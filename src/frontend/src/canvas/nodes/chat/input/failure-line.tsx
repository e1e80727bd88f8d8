import type { ChatInputData } from '../../kit/node-data.js';

/** Why the last message was not answered, also for who was not there when it happened. */
export function FailureLine({ data: { interactionState = 'ready', error } }: { data: ChatInputData }) {
  if (interactionState !== 'ready' || typeof error !== 'string') return null;
  return (
    <p role="status" className="nodrag cursor-text select-text break-words text-bad text-xs">
      {error}
    </p>
  );
}
