import { sendJson } from '#lib/server/api.js';
import { reloadAnswers } from '#lib/server/use-answer.js';
import { attempt } from '#lib/server/use-attempts.js';
import { offerUndo } from '#lib/window/offer-undo.js';
import type { ForgottenNote, IdentityItem } from '#shared/lumora/lumora-identity.js';

const NOTES_PATH = '/api/lumora/identity/notes';

/** What a model has noted about the user is theirs to take out. For a moment they can still think better of it. */
export function forgetNote({ type, genus, content, timestamp }: IdentityItem): Promise<boolean> {
  return attempt('The note was not forgotten', async () => {
    const forgotten = await send<ForgottenNote>('forget', { type, genus, content, timestamp });
    offerUndo('Forgotten.', () => send('bring-back', forgotten), {
      failure: 'The note could not be brought back',
    });
  });
}

/** Rejects with what went wrong. */
export function correctNote(
  { type, genus, content, timestamp }: IdentityItem,
  newContent: string,
): Promise<unknown> {
  return send('correct', { type, genus, content, timestamp, newContent });
}

async function send<Answer>(step: string, body: object): Promise<Answer> {
  const answer = await sendJson<Answer>('POST', `${NOTES_PATH}/${step}`, body);
  await reloadAnswers('/api/lumora/identity');
  return answer;
}
