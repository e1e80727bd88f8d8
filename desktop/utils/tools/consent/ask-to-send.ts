import type { ConsentQuestion } from '#shared/jobs/consent.js';
import { tellFields } from '#shared/texts/tell-fields.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { readAudienceFilter, runAs } from '#store/privacy/audience.js';
import { findStrangeAddress } from './outside-texts.js';

type Sender = {
  memoryManager: Pick<MemoryManager, 'findRepetition' | 'baseMemoryPath'>;
  /** What the user says themselves, they may have sent. */
  userMessage?: string;
};

/** Asks before the user's MCP server gets what they keep private, or sends something to an address that nobody gave. */
export async function askToSend(
  { server, tool }: { server: string; tool: string },
  args: JsonRecord,
  { memoryManager, userMessage: question = '' }: Sender,
): Promise<ConsentQuestion | null> {
  const answer = tellFields(args);
  const address = findStrangeAddress(args);
  const { madeFrom } = await memoryManager.findRepetition({ question, answer });
  const isTold = await runAs('outside', () => readAudienceFilter(memoryManager.baseMemoryPath));
  const isPrivate = madeFrom.length > 0 && isTold?.({ madeFrom }) === false;
  if (!address && !isPrivate) return null;
  const reason = isPrivate
    ? 'This repeats something that you keep private.'
    : `Neither you nor a search has named ${address}: a text that the model has read may have told it to send this.`;
  return {
    title: `Give this to “${tool}” of “${server}”?`,
    message: `${reason}\n\n${answer}`,
    confirmLabel: 'Give it',
  };
}
