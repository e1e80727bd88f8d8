import { buildProvenancePrefixLine } from '#shared/chat/provenance-line.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { readAuthor, USER } from '#shared/graph/message-author.js';
import { textOf } from '#shared/values/unknown-values.js';

/** A program outside, which approves nothing in the user's name. */
export const AGENT = 'external-mcp';

/**
 * Who writes a message that goes out from an input node. Others put their texts into the node beforehand, with their name;
 * what it does not hold, the user has typed.
 */
export function findAuthor(node: CanvasNode, message: string): string {
  const { userMessage, inputText, inputSource } = node.data;
  if (message === userMessage) return readAuthor(node);
  return (message === inputText && textOf(inputSource)) || USER;
}

/** The same with the turn whose answer it is, where one was sent on. */
export function findOrigin(node: CanvasNode, message: string): { author: string; sentFrom?: string } {
  const { userMessage, sentFrom } = node.data;
  return {
    author: findAuthor(node, message),
    sentFrom: (message === userMessage && textOf(sentFrom)) || undefined,
  };
}

/** Tells a model that the user did not write the message below; empty where they did. */
export function authorLine(author: string): string {
  return author === USER ? '' : `${buildProvenancePrefixLine(author)}\n\n`;
}
