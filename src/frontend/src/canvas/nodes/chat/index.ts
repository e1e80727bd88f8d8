import type { NodeFamily } from '../node-component.js';
import { ChatInputNode } from './input/chat-input-node.js';
import { INPUT_KINDS } from './input/input-kinds.js';
import { ChatResponseNode } from './response/chat-response-node.js';
import { RESPONSE_KINDS } from './response/response-kinds.js';

/** Conversations with one model: the providers, the assistant and the models on this computer. */
export const CHAT_NODES: NodeFamily = {
  ...Object.fromEntries(Object.keys(INPUT_KINDS).map((type) => [type, ChatInputNode])),
  ...Object.fromEntries(Object.keys(RESPONSE_KINDS).map((type) => [type, ChatResponseNode])),
};
