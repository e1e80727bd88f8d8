import { cutText } from '../../../src/shared/cut-text.js';
import {
  errorMessage,
  isRecord,
  type JsonRecord,
  listOf,
  recordOf,
  textOf,
} from '../../../src/shared/unknown-values.js';
import { parseModelJson } from '../../utils/models/model-output/parse-model-json.js';
import { apiFetch } from '../../utils/system/http/api-fetch.js';

export type WritingQuestion = {
  system: string;
  user: string;
  /** What the usage log books the call under. It begins with "content-writing-", which keeps tools away from the model. */
  feature: string;
  /** Names the step in the message of a failure. */
  label?: string;
  /** The model answers as a plain assistant, and not as Lumora. */
  skipLumoraIdentity?: true;
  /** The answer is JSON, of the schema's form where the provider can enforce one. */
  jsonMode?: true;
  responseSchema?: JsonRecord;
};

export type WritingReply = {
  text: string;
  /** The model that answered. */
  model: string | null;
  /** The end is missing: the answer grew longer than the model can write at once. */
  isTruncated: boolean;
};

/** How a failure begins where the answer does not mark it as one. */
const FAILURE_TEXT = /^(?:I encountered an error: |I'm running in packaged mode!)/;

/** Every step asks for its texts here. Throws when no model could answer, with a message for the user. */
export async function askWritingModel({
  system,
  user,
  label = '',
  ...options
}: WritingQuestion): Promise<WritingReply> {
  const response = await apiFetch('/api/chat', {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({
      messages: [
        { role: 'system', content: system },
        { role: 'user', content: user },
      ],
      currentGraphId: null,
      currentProjectId: null,
      // What the user has said elsewhere must not slip into a text for others.
      skipMemoryBundle: true,
      // The prompt holds drafts and sources by others. Remembered, it would pass for something that the user has said.
      noMemoryCapture: true,
      ...options,
    }),
  });
  if (!response.ok) {
    const body = await response.text().catch(() => '');
    throw new Error(`${label} chat failed (${response.status}): ${body.slice(0, 200)}`.trim());
  }
  const reply = recordOf(await response.json());
  const text = readText(reply);
  if (reply.failed === true || FAILURE_TEXT.test(text)) throw new Error(textOf(reply.error) || text);
  return {
    text,
    model: textOf(reply.modelUsed) || textOf(reply.model) || null,
    isTruncated: reply.truncated === true,
  };
}

/** The same for a whole text that is to be stored: one that breaks off must not replace another. */
export async function askForText(question: WritingQuestion, emptyMessage: string): Promise<string> {
  const { text, isTruncated } = await askWritingModel(question);
  if (isTruncated) {
    throw new Error(
      'The model reached the limit of what it can write at once, and the end of the text is missing. Nothing was changed: try a shorter target length or another model.',
    );
  }
  // Some models hand a whole text over as a block of code.
  const [, unwrapped = text] = /^```(?:markdown|md)[ \t]*\n([\s\S]*)\n```$/.exec(text) ?? [];
  if (!unwrapped.trim()) throw new Error(emptyMessage);
  return unwrapped;
}

/** The JSON object in an answer, also between sentences; null when there is none. */
export function readJsonObject(text: string): JsonRecord | null {
  const value = parseModelJson(text);
  return isRecord(value) ? value : null;
}

/** The JSON list in an answer, also one that the model has put into an object; empty when there is none. */
export function readJsonList(text: string): unknown[] {
  const value = parseModelJson(text);
  return [value, ...Object.values(recordOf(value))].find(Array.isArray) ?? [];
}

/** For whoever looks into why an answer could not be used. */
export function describeUnreadable(text: string): { parseError: string | null; rawPreview: string } {
  const rawPreview = cutText(text, 500);
  try {
    JSON.parse(text);
    return { parseError: null, rawPreview };
  } catch (error) {
    return { parseError: errorMessage(error), rawPreview };
  }
}

function readText({ fullText, processedTurns, response, content }: JsonRecord): string {
  const answer = listOf(processedTurns).find((turn) => isRecord(turn) && turn.type === 'assistantText');
  const texts = [fullText, recordOf(answer).content, response, content].map(textOf);
  return (texts.find((text) => text.trim()) ?? '').trim();
}
