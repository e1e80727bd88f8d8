/**
 * The sentence by which the prompts of the "Continue with…" buttons are known: they are sent as the user's messages,
 * though the user has never said them.
 */
export const CONTINUATION_SENTENCE =
  'The user has initiated a continuation from the previous response in this collaborative AI workflow.';

export function isContinuation(message: string): boolean {
  return message.includes(CONTINUATION_SENTENCE);
}

/** What the user reads in place of such a prompt, since they have only pressed a button. Any other message stays as it is. */
export function readableMessage(message: string): string {
  if (!isContinuation(message)) return message;
  const [, name] = /^You are (\w+)\./.exec(message) ?? [];
  return name ? `Continued with ${name}` : 'Continued';
}
