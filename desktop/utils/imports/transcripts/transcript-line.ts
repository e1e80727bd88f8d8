import { randomUUID } from 'node:crypto';
import { isRecord, textOf } from '#shared/values/unknown-values.js';
import { toGivenText } from '../../system/http/given-text.js';

export type Speaker = 'user' | 'assistant';

/** The conversation that a line belongs to. */
export type Conversation = { graphId?: string; projectId?: string; title: string };

export type Message = {
  speaker: Speaker;
  text: string;
  model?: string;
  entryType?: string;
  timestamp?: string;
  extraTags?: string[];
  /** How a memo was written. */
  stylePreset?: string;
  memoLayout?: string;
};

/** One line of a transcript: a memory of one message, as the memory store reads it. */
export function createTranscriptLine(message: Message, { graphId, projectId, title }: Conversation) {
  const { speaker, text, model, entryType = 'chat', extraTags = [] } = message;
  return {
    id: randomUUID(),
    content: text,
    timestamp: message.timestamp ?? new Date().toISOString(),
    type: entryType,
    tags: [
      ...(graphId ? [`conversation:${graphId}`] : []),
      `title:${title}`,
      `speaker:${speaker}`,
      'source:kestrelbay',
      ...(model ? [`model:${model}`] : []),
      `type:${entryType}`,
      ...(projectId ? [`project:${projectId}`] : []),
      ...extraTags,
    ],
    metadata: {
      conversationTitle: title,
      conversationIds: graphId ? [graphId] : undefined,
      messageRole: speaker,
      model,
      memoStylePreset: message.stylePreset,
      memoLayout: message.memoLayout,
    },
  };
}

/** Reads a message as the canvas sends it; a bare value stands for a message of that text. */
export function readMessage(value: unknown): Message {
  const fields = isRecord(value) ? value : { text: String(value ?? '') };
  const entryType = textOf(fields.entryType) || 'chat';
  const speaker = readSpeaker(fields.speaker) ?? (entryType === 'chat' ? 'user' : 'assistant');
  return {
    speaker,
    text: readText(fields.text) ?? '',
    model: readText(fields.model) ?? (speaker === 'assistant' ? 'unknown' : undefined),
    entryType,
    timestamp: readText(fields.timestamp),
    extraTags: Array.isArray(fields.extraTags)
      ? fields.extraTags.filter((tag) => typeof tag === 'string')
      : [],
    stylePreset: readText(fields.stylePreset),
    memoLayout: readText(fields.memoLayout),
  };
}

function readSpeaker(value: unknown): Speaker | undefined {
  const speaker = readText(value)?.toLowerCase();
  return speaker === 'user' || speaker === 'assistant' ? speaker : undefined;
}

function readText(value: unknown): string | undefined {
  return toGivenText(value) || undefined;
}
