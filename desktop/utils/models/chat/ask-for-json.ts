import type { JsonRecord } from '../../../../src/shared/unknown-values.js';
import { errorMessage, isRecord, listOf, recordOf, textOf } from '../../../../src/shared/unknown-values.js';
import { apiFetch } from '../../system/http/api-fetch.js';

type Question = {
  /** Has to name JSON, which one provider demands. */
  system: string;
  prompt: string;
  /** The JSON schema of the answer. Every object has to list all of its properties as required, and allow no others. */
  schema: JsonRecord;
  /** What the usage log books the call under. */
  feature: string;
  /** Without one, the user's chat model answers. */
  model?: string;
};

export type JsonReply =
  /** Meant to be JSON, which not every model keeps to. */
  | { text: string; model: string | null }
  | { status: number; body: string }
  /** For the user to read, without a full stop. */
  | { error: string };

/** Has the application's own chat answer in JSON, without memories, tools or Lumora's voice. Never rejects. */
export async function askForJson({ system, prompt, schema, feature, model }: Question): Promise<JsonReply> {
  try {
    const response = await apiFetch('/api/chat', {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({
        messages: [
          { role: 'system', content: system },
          { role: 'user', content: prompt },
        ],
        currentGraphId: null,
        currentProjectId: null,
        skipMemoryBundle: true,
        skipLumoraIdentity: true,
        jsonMode: true,
        responseSchema: schema,
        model,
        feature,
        // Nobody has said any of this, so it must not be remembered as a conversation.
        noMemoryCapture: true,
      }),
    });
    if (response.ok) return readReply(await response.json());
    return { status: response.status, body: await response.text() };
  } catch (error) {
    return { error: describeError(errorMessage(error)) };
  }
}

function readReply(value: unknown): JsonReply {
  const reply = recordOf(value);
  if (reply.failed) return { error: describeError(textOf(reply.error)) };
  const turns = listOf(reply.processedTurns).filter(isRecord);
  const answer = turns.find(({ type }) => type === 'assistantText');
  return {
    // The turns hold the answer in pieces, where it looks as if the model had also thought aloud.
    text: textOf(reply.fullText) || textOf(answer?.content),
    model: textOf(reply.modelUsed) || null,
  };
}

function describeError(message: string): string {
  return message.replace(/\.$/, '') || 'unknown';
}
