import { isStopped } from '#shared/values/is-stopped.js';
import { errorMessage, type JsonRecord } from '#shared/values/unknown-values.js';
import { type ChatModelServices, writeWithChatModel } from './write-with-chat-model.js';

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
  | { text: string; model: string }
  /** For the user to read, without a full stop. */
  | { error: string };

/** Has a model answer in JSON, without memories, tools or Lumora's voice. Rejects only when it was stopped. */
export async function askForJson(
  services: ChatModelServices,
  { schema, ...question }: Question,
): Promise<JsonReply> {
  try {
    return await writeWithChatModel(services, { ...question, json: { schema } });
  } catch (error) {
    if (isStopped(error)) throw error;
    return { error: errorMessage(error).replace(/\.$/, '') };
  }
}
