/*
 * Deletes a chat through the ids of its messages, which are read from its file first.
 * `deleteForGood` gets them with a callback that takes the same ids from the canvases of the
 * projects made of this chat.
 */
import { explainSilence, readRefusal } from '#lib/server/api.js';
import { reloadAnswers } from '#lib/server/use-answer.js';
import { attempt } from '#lib/server/use-attempts.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { deleteForGood } from '../archived-memories/change-archive.js';
import { contentPathOf } from '../explorer/sources/memory-source.js';
import { type ImportedChat, isMadeOf } from './conversions.js';
import { SOURCES_PATH } from './later-messages.js';
import { takeFromCanvases } from './take-from-canvases.js';

/** Deletes an imported conversation for good, once the user has agreed. */
export async function deleteChat(chat: ImportedChat): Promise<void> {
  await attempt('It was not deleted', async () => {
    // A failed read rejects here, before anything is deleted.
    const ids = await listMessageIds(chat);
    // On a canvas, the messages are called like their memories.
    const deleteRest = () => takeFromCanvases((project) => isMadeOf(project, chat), ids);
    // The list is reloaded only if the deletion went through.
    if (await deleteForGood(ids, 'The conversation', deleteRest)) await reloadAnswers(SOURCES_PATH);
  });
}

async function listMessageIds({ source, filename }: ImportedChat): Promise<string[]> {
  const path = contentPathOf({ source, subfolder: 'imported' }, filename);
  const response = await fetch(path).catch(explainSilence);
  // `fetch` does not reject on an error status, so without this the refusal would be parsed as
  // messages.
  if (!response.ok) throw await readRefusal(response);
  // The closing line break leaves an empty piece, on which JSON.parse would throw.
  const lines = (await response.text()).split('\n').filter((line) => line.trim());
  return lines.map((line) => textOf(recordOf(JSON.parse(line)).id)).filter(Boolean);
}
