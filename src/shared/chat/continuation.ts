/** Every prompt of the "Continue with…" buttons holds it. It is sent in the user's place, who never said it. */
export const CONTINUATION_SENTENCE =
  'The user has initiated a continuation from the previous response in this collaborative AI workflow.';

export function isContinuation(message: string): boolean {
  return message.includes(CONTINUATION_SENTENCE);
}

/** What the user reads in its place: they have pressed a button. Any other message stays as it is. */
export function readableMessage(message: string): string {
  if (!isContinuation(message)) return message;
  const [, name] = /^You are (\w+)\./.exec(message) ?? [];
  return name ? `Continued with ${name}` : 'Continued';
}
