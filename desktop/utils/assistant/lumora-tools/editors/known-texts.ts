import { createHash } from 'node:crypto';
import type { OverlayMessage } from '#shared/lumora/lumora-chat.js';
import { isBlank } from '../../../system/texts/replace-text.js';
import { ToolError } from '../tool-error.js';
import type { ToolTurn } from '../tool-types.js';

/** Words for the model, where it may not replace a text as a whole. */
type Advice = {
  /** Such as "page". */
  name: string;
  readTool: string;
  /** What changes a part of the text, as the end of a sentence that begins with "Use". */
  partTools: string;
};

type Version = string | null;

const VERSION = /^\{"version":(?:"(\w+)"|null)/;
const VERSION_LENGTH = 12;

/**
 * Which texts the model knows. It may replace only one that it has read as it is now. A rewrite is often agreed on in one
 * turn and made in the next, with the user writing in between, or a restart of the application: so whatever shows or
 * replaces a text begins its answer with the text's version, which the conversation keeps.
 */
export function createKnownTexts({ name, readTool, partTools }: Advice) {
  const seenInTurn = new WeakMap<ToolTurn, Map<string, Version>>();

  /** To be spread at the beginning of an answer. Null stands for a text of which the model sees only a part. */
  function note(turn: ToolTurn, id: string, text: string | null): { version: Version } {
    const version = text === null ? null : versionOf(text);
    const seen = seenInTurn.get(turn) ?? new Map<string, Version>();
    seenInTurn.set(turn, seen.set(id, version));
    return { version };
  }

  /** After an edit: whoever knew the text before knows it now. */
  function noteEdit(turn: ToolTurn, id: string, { before, after }: { before: string; after: string }) {
    return isBlank(before) || find(turn, id) === versionOf(before) ? note(turn, id, after) : {};
  }

  /** Throws a `ToolError` for a text that the model would replace without knowing what it holds. */
  function require(turn: ToolTurn, id: string, text: string): void {
    const known = find(turn, id);
    if (known === versionOf(text) || isBlank(text)) return;
    if (known === null)
      throw new ToolError(
        `You have read only a part of this ${name}, and the rest would be lost. Use ${partTools}.`,
      );
    throw new ToolError(
      known === undefined
        ? `You have not read this ${name} in this conversation. Nothing was written. Read it via ${readTool} first.`
        : `The ${name} has been changed since you read it. Nothing was written. Read it again via ${readTool}, and keep what has been added.`,
    );
  }

  function find(turn: ToolTurn, id: string): Version | undefined {
    const seen = seenInTurn.get(turn);
    return seen?.has(id) ? seen.get(id) : findInConversation(turn.conversation.messages, id);
  }

  return { note, noteEdit, require };
}

function findInConversation(messages: readonly OverlayMessage[], id: string): Version | undefined {
  for (const message of messages.toReversed()) {
    for (const { args, result, status } of message.role === 'assistant'
      ? message.toolCalls.toReversed()
      : []) {
      const match = status === 'success' && Object.values(args).includes(id) && VERSION.exec(result);
      if (match) return match[1] ?? null;
    }
  }
  return undefined;
}

function versionOf(text: string): string {
  return createHash('sha256').update(text).digest('hex').slice(0, VERSION_LENGTH);
}
