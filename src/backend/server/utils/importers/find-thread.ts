type Links<Message> = {
  idOf: (message: Message) => string | undefined;
  /** Null for a first message; nothing where the export does not tell. */
  parentOf: (message: Message) => unknown;
  /** The last message of the thread, when the export names it. */
  endId?: unknown;
};

/**
 * What the user saw last of a conversation, and the versions of questions and answers that were left for others. Where a
 * message names no parent, it follows the one before it.
 */
export function findThread<Message>(
  messages: readonly Message[],
  { idOf, parentOf, endId }: Links<Message>,
): { thread: Message[]; left: Message[] } {
  const places = new Map<unknown, number>(messages.map((message, place) => [idOf(message), place]));
  places.delete(undefined);
  const thread = new Set<Message>();
  let place = places.get(endId) ?? messages.length - 1;
  for (let message = messages[place]; message && !thread.has(message); message = messages[place]) {
    thread.add(message);
    const parent = parentOf(message);
    place = parent === null ? -1 : (places.get(parent) ?? place - 1);
  }
  return { thread: [...thread].reverse(), left: messages.filter((message) => !thread.has(message)) };
}
