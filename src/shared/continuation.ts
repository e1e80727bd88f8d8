/** Every prompt of the "Continue with…" buttons holds it. It is sent in the user's place, who never said it. */
export const CONTINUATION_SENTENCE =
  'The user has initiated a continuation from the previous response in this collaborative AI workflow.';

export function isContinuation(message: string): boolean {
  return message.includes(CONTINUATION_SENTENCE);
}
