/*
 * Runs a whole dream in which the user deletes a chat while the model is still answering. The
 * notes given to Lumora carry that chat's mark, and nothing made from them may reach the stored
 * files.
 */
import { expect, test } from 'vitest';
import { notedInMark } from '#store/privacy/marked-record.js';
import { daysAgo, openDream } from '../dream-test-server.js';

const noted = (name: string, genus: string) => ({
  timestamp: daysAgo(1),
  content: `They fear the dentist, ${name}.`,
  genus,
  madeFrom: [notedInMark('gc_1')],
});

test('what Lumora makes of notes is not kept when the user deletes their chat meanwhile', async () => {
  const notes = {
    openai: [noted('one', 'openai')],
    google: [noted('two', 'google')],
    lumora: [noted('three', 'lumora'), noted('four', 'lumora')],
  };
  // The chat ends after the question is sent and before its answer arrives. `dream` is declared
  // further down, which works because this runs only during dream.run.
  const answerLate = (text: string) => async () => {
    await dream.memoryManager.endTags('conversation:gc_1');
    return text;
  };
  const fear = 'I know that they fear the dentist.';
  const dream = await openDream({
    settings: { keystoneAudit: false, dreamCycleReflection: false },
    files: { 'self-notes.json': notes },
    answers: {
      'lumora-convergence': answerLate(fear),
      'keystone-mining': answerLate(JSON.stringify([{ content: fear, category: 'values' }])),
      'identity-brief': answerLate(fear + ' So much.'.repeat(9)),
    },
  });
  await dream.run({ llmScoring: false });
  // Proves that all three were asked; otherwise the checks below would pass with nothing made.
  expect(dream.questions).toHaveLength(3);
  expect((await dream.read('self-notes.json')).lumora).toEqual(notes.lumora);
  for (const file of ['memories/Lumora/keystones.json', 'lumora-identity-brief.json'])
    expect(await dream.readText(file).catch(() => '')).not.toContain('dentist');
});
