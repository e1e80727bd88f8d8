import { sendJson } from '#lib/server/api.js';
import { reloadAnswers } from '#lib/server/use-answer.js';
import { attempt } from '#lib/server/use-attempts.js';
import { showToast } from '#lib/window/toast.js';
import { countOf } from '#lib/words/count-of.js';
import { folderDisplayName } from '#lib/words/source-names.js';
import type { LaterMessages } from '#shared/imports/converter.js';
import type { ProjectEntry } from '#shared/projects/projects.js';
import type { Added } from './add-to-canvas.js';

export const SOURCES_PATH = '/api/converter/sources';

/** Puts what later imports have brought of a conversation on the canvas of its project. Rejects with what went wrong. */
export async function takeLaterMessages(project: ProjectEntry): Promise<Added | null> {
  const { id: projectId, primaryGraphId: graphId, originalFile } = project;
  if (!graphId || !originalFile) return null;
  const { chats, taken } = await sendJson<LaterMessages>('POST', '/api/converter/later-messages', {
    projectId,
  });
  if (chats.length === 0) return null;
  // All of the canvas comes with it, which this screen can do without.
  const { addToCanvas } = await import('./add-to-canvas.js');
  const added = await addToCanvas({ graphId, projectId }, chats);
  await sendJson('POST', '/api/converter/taken-messages', { projectId, ...taken });
  return added;
}

/** To be called before the project of an imported conversation is opened, which it keeps nobody from. */
export async function showLaterMessages(project: ProjectEntry): Promise<void> {
  await attempt('The newer messages could not be added', async () => {
    const added = await takeLaterMessages(project);
    if (!added?.count) return;
    void reloadAnswers(SOURCES_PATH);
    const news = `${countOf(added.count, 'newer message')} from ${folderDisplayName(project.source ?? '')}`;
    const place = added.isBeside ? ', beside what you have written here' : '';
    showToast(`${news} ${added.count === 1 ? 'was' : 'were'} added${place}`, 8000, 'success');
  });
}
