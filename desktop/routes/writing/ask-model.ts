import { isRecord, type JsonRecord } from '#shared/values/unknown-values.js';
import { writeAsLumora } from '../../utils/models/chat/lumora-identity.js';
import { writeWithChatModel } from '../../utils/models/chat/write-with-chat-model.js';
import { parseModelJson } from '../../utils/models/model-output/parse-model-json.js';
import { requireWrittenText } from '../../utils/models/model-output/require-written-text.js';
import { createCutOffError, NoTextError } from '../../utils/models/model-policy/no-text-error.js';
import type { TellWords } from '../../utils/models/model-policy/write-text.js';
import type { WritingContext } from './writing-context.js';

export type WritingQuestion = {
  system: string;
  user: string;
  /** What the usage log books the call under. */
  feature: `content-writing-${string}`;
  /** The text is in Lumora's own voice. */
  asLumora?: true;
  /** The answer is JSON, of the schema's form if there is one. */
  json?: { schema?: JsonRecord };
  onText?: TellWords;
};

/** For an answer that is read, such as a list. Throws when there is none, or no whole one, with a message for the user. */
export async function askWritingModel(context: WritingContext, question: WritingQuestion) {
  const { text, isTruncated, model } = await ask(context, question);
  if (isTruncated) throw new NoTextError('cut-off', 'The answer was too long and broke off');
  return { text, model };
}

/**
 * Every step asks for its texts here. What the user has said elsewhere goes along with none of them: it must not slip into
 * a text for others.
 */
async function ask(
  context: WritingContext,
  { system, user, asLumora, ...request }: WritingQuestion,
): ReturnType<typeof writeWithChatModel> {
  return writeWithChatModel(context, {
    ...request,
    system: asLumora ? await writeAsLumora(context, system) : system,
    prompt: user,
  });
}

/** For a text that is to be stored: one that breaks off must not replace another. */
export async function askForText(
  context: WritingContext,
  question: WritingQuestion,
  emptyMessage: string,
): Promise<string> {
  const { text, isTruncated } = await ask(context, question);
  if (isTruncated) throw createCutOffError();
  const written = requireWrittenText(text);
  if (!written) throw new Error(emptyMessage);
  return written;
}

/** The JSON object in an answer, also between sentences; null when there is none. */
export function readJsonObject(text: string): JsonRecord | null {
  const value = parseModelJson(text);
  return isRecord(value) ? value : null;
}
