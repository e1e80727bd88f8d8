/*
 * Builds conversations for tests as a mapping of nodes that know only their parent. Messages are
 * named by their place in the list, and each follows the one above unless `after` says otherwise,
 * which makes forks.
 */
import { randomUUID } from 'node:crypto';

type TestMessage = {
  role?: string;
  text?: string;
  content?: object;
  time?: number | null;
  /** The place of the message before it, where that is not the one above. */
  after?: number;
  /**
   * Other fields, such as `recipient` or `metadata`, go into the message as they are and replace
   * the defaults.
   */
  [field: string]: unknown;
};

/** A conversation as exports of today write it. */
export function createTestConversation(
  title: string | null,
  messages: (string | TestMessage)[],
  fields = {},
) {
  const id = randomUUID();
  const nodeId = (place: number) => `${id}-${place}`;
  const nodes = messages.map((given, place) => {
    const message = typeof given === 'string' ? { text: given } : given;
    // Defaults apply to undefined only, so a `time` of null stays null.
    const {
      role = place % 2 ? 'assistant' : 'user',
      text,
      content,
      time = 1_792_000_000 + place,
      after = place - 1,
      ...rest
    } = message;
    return {
      id: nodeId(place),
      parent: nodeId(after),
      message: {
        id: nodeId(place),
        author: { role },
        create_time: time,
        content: content ?? { content_type: 'text', parts: [text] },
        metadata: {},
        ...rest,
      },
    };
  });
  // The first message has place 0 and so the parent -1, which is this root without a message.
  const root = { id: nodeId(-1), parent: null, message: null };
  return {
    id,
    conversation_id: id,
    title,
    create_time: 1_791_999_990,
    mapping: Object.fromEntries([root, ...nodes].map((node) => [node.id, node])),
    current_node: nodeId(messages.length - 1),
    default_model_slug: 'gpt-5-3',
    ...fields,
  };
}
