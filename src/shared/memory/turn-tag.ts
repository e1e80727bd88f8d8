import { tagValue } from './tag-value.js';

/**
 * Before the id of a turn: the tag of all that memory keeps of it. The canvas makes the id when a message is sent, and has it in
 * the nodes that show the turn (see `findTurns`).
 */
export const TURN_TAG = 'turn:';
/** Before the id of the turn whose answer was sent on: the tag of the question that it became. */
export const SENT_ON_TAG = 'sent-on:';

/** For models, which can do nothing with it. */
export function withoutTurn(tags: string[] | undefined): string[] | undefined {
  return tags?.filter((tag) => !tag.startsWith(TURN_TAG) && !tag.startsWith(SENT_ON_TAG));
}

export function turnOf({ tags }: { tags?: readonly unknown[] }): string | undefined {
  return tagValue(tags, TURN_TAG);
}
