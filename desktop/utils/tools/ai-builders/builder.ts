import type { BuilderPath } from '#shared/graph/ai-builders.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { ToolDefinition } from '../../models/chat/tool-converters.js';
import type { BuilderChats } from './builder-chats.js';

/** A model that writes programs for the application while the user chats with it: what tells one such builder from another. */
export type Builder = {
  path: BuilderPath;
  nameField: 'serverName' | 'nodeName';
  chats: BuilderChats;
  maxOutputTokens: number;
  /** Of the model, for one message of the user. */
  maxCalls: number;
  /** Whether messages of the same side that follow each other reach the model as one. */
  joinsMessages: boolean;
  /** In which the code of old conversations is written that does not say it. */
  codeLanguage: string;
  /** Whether a message is stored even when there is no key to have it answered with. */
  keepsUnanswered: boolean;
  missingKeyMessage: string;
  /** Under which the calls are recorded. */
  usage: { route: string; feature: string };
  /** Before each turn; the turns so far name what is being built. */
  prepare(turns: unknown[]): Promise<BuilderTask>;
};

export type BuilderTask = {
  system: string;
  tools: ToolDefinition[];
  /** The tools that only this builder has. What they throw, the model is told. */
  ownTools: Record<string, (args: JsonRecord) => Promise<unknown>>;
};

/** The builders are worded for this model. */
export const BUILDER_MODEL = 'claude-opus-4-6';
