import { announce } from '#lib/window/announce.js';
import { readStored, STORAGE_KEYS, store } from '#lib/window/storage.js';
import type { ChatStreamResult } from '#shared/chat/chat-events.js';
import { ONBOARDING_KEYS } from '../../home/onboarding/onboarding-flags.js';
import { extractCodeFiles, spawnCodeFileNodes } from '../results/code-files.js';
import { listMovedCode } from '../results/extract-code-blocks.js';
import { addFollowUpInput } from './follow-up-input.js';
import { CUT_OFF } from './stream-notices.js';
import { appendTranscript } from './transcript.js';
import type { Turn } from './turn.js';

/** Ends a turn that has its answer. Local models give a result only where it broke off. */
export async function completeTurn(turn: Turn, result?: ChatStreamResult): Promise<void> {
  const finalText = result?.text ?? '';
  const { canvas, provider, answers, tools } = turn;
  tools.settle('complete');
  await answers.ensureAnswer(finalText);
  if (result?.truncated) await answers.note(CUT_OFF);
  // Whoever has deleted an answer wants no files of it.
  if (!provider.assistant && answers.isShown()) await moveCodeToFiles(turn);
  answers.end('complete');
  turn.showEnd('sent', provider.sentLabel);
  // The answer itself is no live region: each piece of it would be read.
  announce(`${provider.name} has answered.`);
  store(ONBOARDING_KEYS.FIRST_CONVERSATION, 'true');
  await addFollowUpInput(turn);
  // Of a provider's texts the last is the answer; all that the assistant says is hers.
  const answer = (!provider.assistant && finalText) || answers.getSpokenText();
  const madeFrom = await appendTranscript(canvas, provider, { ...turn, answer });
  // Programs outside read the canvas too.
  if (madeFrom.length > 0) answers.annotate({ madeFrom });
}

async function moveCodeToFiles({ canvas, provider, answers }: Turn): Promise<void> {
  const text = answers.getText();
  const isWanted = readStored(STORAGE_KEYS.codeExtraction) !== 'false';
  const extraction = isWanted ? await extractCodeFiles(text, canvas.projectId) : null;
  const hasCode = extraction !== null && extraction.extractedBlocks.length > 0;
  // An answer that grew gets its segments only now.
  if (hasCode || provider.isLocal) answers.rewrite(extraction?.modifiedContent ?? text);
  if (!hasCode) return;
  answers.annotate({ movedCode: listMovedCode(text, extraction.extractedBlocks) });
  // The answer is shorter without the code, and its files go below it.
  await canvas.settle();
  const answer = answers.getCurrent();
  if (answer && answers.isShown()) spawnCodeFileNodes(canvas, answer, extraction);
}
