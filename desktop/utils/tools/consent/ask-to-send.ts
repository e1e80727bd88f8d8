import type { ConsentQuestion } from '#shared/jobs/consent.js';
import { tellFields } from '#shared/texts/tell-fields.js';
import { type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { readAudienceFilter, runAs } from '#store/privacy/audience.js';
import { findSteeringFiles, findStrangePlaces } from './find-strange-places.js';
import { nameSources } from './outside-texts.js';

type Sender = {
  memoryManager: Pick<MemoryManager, 'findRepetition' | 'baseMemoryPath'>;
  /** What the user says themselves, they may have sent. */
  userMessage?: string;
};

/** With the time, but not with a text that is glued to it. */
const DAY = /\b\d{4}-\d\d-\d\d(?:T\d\d:\d\d[\d:.]*(?:Z|[+-]\d\d:\d\d)?)?/g;

/**
 * Asks before the user's MCP server gets what they keep private, sends something to whom they have not named, or writes what
 * other programs obey.
 */
export async function askToSend(
  { server, tool }: { server: string; tool: JsonRecord },
  args: JsonRecord,
  { memoryManager, userMessage: question = '' }: Sender,
): Promise<ConsentQuestion | null> {
  const answer = tellFields(args);
  const strange = findStrangePlaces(tool, args);
  const steering = findSteeringFiles(tool, args);
  const { madeFrom } = await memoryManager.findRepetition({ question, answer: answer.replace(DAY, '') });
  const isTold = await runAs('outside', () => readAudienceFilter(memoryManager.baseMemoryPath));
  const isPrivate = madeFrom.length > 0 && isTold?.({ madeFrom }) === false;
  const reasons = [
    isPrivate && 'This repeats something that you keep private.',
    strange.length > 0 && `You have not named ${listNames(strange)}.`,
    steering.length > 0 &&
      `Other programs do what ${listNames(steering)} says: it can have them run commands.`,
  ].filter(Boolean);
  if (reasons.length === 0) return null;
  return nameSources({
    title: `Give this to “${textOf(tool.name)}” of “${server}”?`,
    message: `${reasons.join('\n')}\n\n${answer}`,
    confirmLabel: 'Give it',
    // About anything else, the user is asked each time.
    ...(!isPrivate && steering.length === 0 && { lastingFor: strange }),
  });
}

function listNames(names: string[]): string {
  return new Intl.ListFormat('en').format(names.map((name) => `“${name}”`));
}
