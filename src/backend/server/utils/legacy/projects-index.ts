import { homedir } from 'node:os';
import { join } from 'node:path';
import { createJsonFile } from '#base/files/json-file.js';
import { validatePathId } from '#base/paths/path-policy.js';
import type { ProjectEntry, ProjectsIndex } from '#shared/projects/projects.js';
import { isRecord } from '#shared/values/unknown-values.js';

const MAX_NAME_LENGTH = 50;

/** Where the first versions kept everything. */
export function homeDataFolder(): string {
  return join(homedir(), 'kestrelbay');
}

/** The active profile's folder while the server runs. */
export function activeDataFolder(): string {
  return process.env.KESTRELBAY_USER_DATA_DIR || homeDataFolder();
}

/** The server finds more of a damaged list than is left in it, so only that one mends it. */
export function openProjectsIndex(dataFolder = activeDataFolder()) {
  return createJsonFile<ProjectsIndex>({
    path: join(dataFolder, 'projects_index.json'),
    parse(value, isRescued) {
      if (isRescued || !isRecord(value) || !Array.isArray(value.projects)) {
        throw new Error('Not a whole list of projects');
      }
      return { ...value, projects: value.projects.filter(isRecord) as ProjectEntry[] };
    },
    empty: () => ({ projects: [] }),
    staysWhenLost: true,
  });
}

/** Adds what `add` answers. It is not even called when the list could not take it. */
export async function addProjects(
  dataFolder: string,
  add: (known: ProjectEntry[]) => Promise<ProjectEntry[]>,
): Promise<ProjectEntry[]> {
  const index = openProjectsIndex(dataFolder);
  let added: ProjectEntry[] = [];
  await index.update(async (current) => {
    added = await add(current.projects);
    return { ...current, projects: [...current.projects, ...added] };
  });
  return added;
}

/** "My Chat: Plans (v2)" → "my-chat-plans-v2" */
export function sanitizeProjectName(title: string, separator: '-' | '_'): string {
  return title
    .replace(/[^a-z0-9\s_-]/gi, '')
    .replace(/\s+/g, separator)
    .toLowerCase()
    .slice(0, MAX_NAME_LENGTH);
}

/** The name, or the first of `name-2`, `name-3` and so on that is free. Of some titles nothing is left to name a folder. */
export function findFreeName(name: string, isTaken: (name: string) => boolean): string {
  const base = validatePathId(name).ok ? name : `chat-${name || 'untitled'}`;
  let freeName = base;
  for (let suffix = 2; isTaken(freeName); suffix += 1) freeName = `${base}-${suffix}`;
  return freeName;
}
