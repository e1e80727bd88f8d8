import { existsSync } from 'node:fs';
import { basename, dirname, join, resolve } from 'node:path';
import { readFolder } from '#base/files/read-folder.js';
import { getDataFolders } from '#base/paths/data-root.js';
import { SETTINGS_CATEGORY } from '#shared/exports/data-management.js';
import { GRAPH_FOLDERS } from '#store/graphs/graph-store.js';

/** Where the data of a profile lie, and those that its user has beside all profiles. */
export type ProfilePlaces = {
  projectsPath: string;
  memoryPath: string;
  profileDir: string;
  /** The two are null for a partner's profile, in whose backup they would stand a second time. */
  settingsPath: string | null;
  dataRoot: string | null;
};

/** A file, or a folder with all that is in it. */
export type BackupPart = {
  path: string;
  /** Its place in the archive. */
  name: string;
  /** Of a folder, only these files directly in it. */
  ending?: string;
};

export type BackupCategory = {
  id: string;
  label: string;
  /** Shown to the user. */
  description: string;
  findParts(places: ProfilePlaces): BackupPart[] | Promise<BackupPart[]>;
  /** What belongs to another category, but without which this one is of little use. */
  findCompanions?(places: ProfilePlaces): BackupPart[];
};

/** What is made anew when it is missing. It may also still hold traces of what the user has deleted. */
const CACHE_FOLDER = 'cache';

/** All that can be backed up. Figures, archives and the automatic backups follow this table. */
export const BACKUP_CATEGORIES: BackupCategory[] = [
  {
    id: 'projects',
    label: 'Projects',
    description: 'Flow graphs, workspaces, and the project index',
    // The index goes first: each project in it then has its folder in the archive.
    findParts: ({ projectsPath }) => [
      { path: projectIndexPath(projectsPath), name: 'projects/projects_index.json' },
      { path: projectsPath, name: 'projects' },
    ],
    findCompanions: ({ memoryPath }) =>
      GRAPH_FOLDERS.map((folder) => ({
        path: join(memoryPath, folder),
        name: `memories/${folder}`,
        ending: '.json',
      })),
  },
  {
    id: 'memories',
    label: 'Memories',
    description: 'Conversation shards, keystones, ingested documents, and memos',
    findParts: ({ memoryPath }) => [{ path: memoryPath, name: 'memories' }],
    // It tells of which projects programs outside may not hear.
    findCompanions: ({ projectsPath }) => [
      { path: projectIndexPath(projectsPath), name: 'projects/projects_index.json' },
    ],
  },
  {
    id: 'notebooks',
    label: 'Notebooks',
    description: 'Pages, domains, HTML content, and embedded images',
    findParts: ({ profileDir }) => [{ path: join(dirname(profileDir), 'notebooks'), name: 'notebooks' }],
    findCompanions: ({ memoryPath }) => [
      { path: join(dirname(memoryPath), 'files', 'images'), name: 'other/files/images' },
    ],
  },
  {
    id: SETTINGS_CATEGORY,
    label: 'Settings',
    description:
      'Model preferences and feature flags. API keys are encrypted to this device — re-enter them after restoring on another machine.',
    findParts: ({ settingsPath }) =>
      settingsPath ? [{ path: settingsPath, name: 'settings/settings.json' }] : [],
  },
  {
    id: 'profile',
    label: 'Profile',
    description: 'User identity and AI-generated profile',
    findParts: ({ profileDir }) => [{ path: profileDir, name: 'profile' }],
  },
  {
    id: 'other',
    label: 'Other data',
    description:
      'Custom nodes, imported media, feeds, ideas, interests, identity notes — everything else in your profile',
    findParts: findOtherParts,
  },
];

export const ALL_CATEGORY_IDS = BACKUP_CATEGORIES.map(({ id }) => id);

export function findCategory(id: unknown): BackupCategory | undefined {
  return BACKUP_CATEGORIES.find((category) => category.id === id);
}

/** Everything at the top of the profile that no other category has, so that new kinds of data are never left out. */
async function findOtherParts(places: ProfilePlaces): Promise<BackupPart[]> {
  const { projectsPath, memoryPath, profileDir, dataRoot } = places;
  const profileRoot = dirname(memoryPath);
  const claimed = new Set(
    [
      projectsPath,
      projectIndexPath(projectsPath),
      memoryPath,
      join(dirname(profileDir), 'notebooks'),
      profileDir,
      join(profileRoot, CACHE_FOLDER),
    ].map((path) => resolve(path)),
  );
  const own = existsSync(profileRoot) ? await listParts(profileRoot, 'other') : [];
  return [
    // They are newer than those that an import has left in the profile under the same names.
    ...(dataRoot ? [{ path: getDataFolders(dataRoot).TEMPLATES_DIR, name: 'other/templates' }] : []),
    ...own.filter(({ path }) => !claimed.has(resolve(path))),
    ...(dataRoot ? await listSharedServers(dataRoot, profileRoot) : []),
  ];
}

/** The files of two servers of one name must not be mixed: the profile's own one goes first. */
async function listSharedServers(dataRoot: string, profileRoot: string): Promise<BackupPart[]> {
  const folder = join(dataRoot, 'mcp-servers');
  if (!existsSync(folder)) return [];
  const servers = await listParts(folder, 'other/mcp-servers');
  return servers.filter(({ path }) => !existsSync(join(profileRoot, 'mcp-servers', basename(path))));
}

async function listParts(folder: string, name: string): Promise<BackupPart[]> {
  const entries = await readFolder(folder);
  return entries
    .filter((entry) => entry.isFile() || entry.isDirectory())
    .map((entry) => ({ path: join(folder, entry.name), name: `${name}/${entry.name}` }));
}

function projectIndexPath(projectsPath: string): string {
  return join(dirname(projectsPath), 'projects_index.json');
}
