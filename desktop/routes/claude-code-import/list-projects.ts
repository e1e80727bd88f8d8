/*
 * Gathers sessions into one entry for each project folder in a single pass and then sorts the
 * entries, so the sessions may come in any order.
 */
import type { ClaudeCodeProjectEntry, ClaudeCodeSession } from '#shared/imports/claude-code-import.js';
import type { TrackedSessions } from './import-tracker.js';

/** The projects of these sessions, the one worked on last first. */
export function listProjects(
  sessions: ClaudeCodeSession[],
  tracked: TrackedSessions,
): ClaudeCodeProjectEntry[] {
  const projects = new Map<string, ClaudeCodeProjectEntry>();
  for (const session of sessions) {
    const { projectDir, projectName, messageCount, lastTimestamp, modifiedAt } = session;
    const project = projects.get(projectDir) ?? {
      projectDir,
      projectName: projectName || projectDir,
      sessionCount: 0,
      totalMessages: 0,
      totalImported: 0,
      totalNew: 0,
      lastActivity: null,
    };
    const time = lastTimestamp ?? modifiedAt;
    project.sessionCount += 1;
    project.totalMessages += messageCount;
    // A session adds to just one of the two, so together they equal sessionCount: three sessions,
    // one of them imported, give 1 and 2.
    project[tracked.isImported(session) ? 'totalImported' : 'totalNew'] += 1;
    // Times are compared as text, and a project without one yet counts as the empty text, which
    // comes before any other.
    if (time > (project.lastActivity ?? '')) project.lastActivity = time;
    projects.set(projectDir, project);
  }
  const times = ({ lastActivity }: ClaudeCodeProjectEntry) => lastActivity ?? '';
  // Projects with equal times give 0 and keep the order in which they were found.
  return [...projects.values()].sort((a, b) => (times(a) > times(b) ? -1 : Number(times(a) < times(b))));
}
