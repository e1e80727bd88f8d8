import { sendJson } from '#lib/server/api.js';
import { MINUTE_MS } from '#shared/values/durations.js';
import { isRecent } from '#shared/values/recorded-times.js';
import { knownProjects, setProjects } from './project-list.js';

/**
 * To be called when the user opens a project: lists begin with the one used last. What the application opens by itself was not
 * used.
 */
export function noteOpened(projectId: string): void {
  const lastOpenedAt = new Date().toISOString();
  setProjects((list) => list.map((entry) => (entry.id === projectId ? { ...entry, lastOpenedAt } : entry)));
  // Nobody is held up by it.
  void sendJson('POST', `/api/projects/${encodeURIComponent(projectId)}/touch`).catch(() => {});
}

/** To be called with each message: the user may go on where the application has opened the project by itself. */
export function noteMessage(projectId: string): void {
  const project = knownProjects().find(({ id }) => id === projectId);
  const openedMs = Date.parse(project?.lastOpenedAt ?? '');
  if (project && !isRecent(openedMs, MINUTE_MS, Date.now())) noteOpened(projectId);
}
