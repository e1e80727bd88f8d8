import { errorMessage } from '#shared/values/unknown-values.js';
import { runAs } from '#store/privacy/audience.js';
import type { RouteContext } from '../../../server/route-context.js';
import { writeAsLumora } from '../../models/chat/lumora-identity.js';
import { type ChatModelServices, writeWithChatModel } from '../../models/chat/write-with-chat-model.js';
import { requireWrittenText } from '../../models/model-output/require-written-text.js';
import { createCutOffError } from '../../models/model-policy/no-text-error.js';
import type { TellWords } from '../../models/model-policy/write-text.js';
import { Refusal } from '../../system/http/refusal.js';

export type BioModelServices = ChatModelServices & Pick<RouteContext, 'debugLog' | 'resolvedPaths'>;

type BioQuestion = {
  system: string;
  prompt: string;
  feature: 'bio-generate' | 'bio-refine';
  onText?: TellWords;
};

/**
 * Has the user's chat model write a bio in Lumora's voice, from what the prompt holds alone: a bio is for everybody.
 * Anything but a whole text is refused with a message for the user, so that it never takes the place of their draft.
 */
export async function callChat(
  services: BioModelServices,
  { system, ...question }: BioQuestion,
  emptyMessage: string,
): Promise<string> {
  const instructions = await runAs('outside', () => writeAsLumora(services, system));
  const written = await writeWithChatModel(services, { ...question, system: instructions })
    .then(({ text, isTruncated }) => {
      const bio = stripLlmPreface(text);
      if (isTruncated) throw createCutOffError();
      return bio;
    })
    .catch((error) => {
      throw Object.assign(new Refusal(502, errorMessage(error)), { cause: error });
    });
  if (!written) throw new Refusal(502, emptyMessage);
  return written;
}

/** What models write around a text in spite of all requests. */
function stripLlmPreface(text: string): string {
  return requireWrittenText(text)
    .replace(/^(?:bio|revised draft|draft|about|about us)\s*:\s*(?:\n|$)/i, '')
    .trim();
}
