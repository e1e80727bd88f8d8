import { existsSync, mkdirSync } from 'node:fs';
import { isAbsolute, relative } from 'node:path';
import {
  type PathProof,
  type PathResult,
  resolveWithinRoot,
  revalidateWithinRoot,
} from '#base/paths/path-policy.js';
import type { Settings } from '../../../settings/settings.js';

/** The profile's storage folders, both inside the profile. */
export type ResolvedPaths = {
  projectsPath: string;
  memoryPath: string;
  /** An outside folder that the user chose for reading, or the empty text. */
  codebasePath: string;
};

/**
 * Settles where the active profile keeps its projects, memories and logs, and creates these folders. The settings
 * may name others, but only inside the profile: they are shared by all profiles and may still name another's.
 */
export async function prepareProfileStorage(
  profileDir: string,
  settingsManager: Pick<Settings, 'getSettings' | 'saveSettings'>,
): Promise<{ resolvedPaths: ResolvedPaths; logsDir: string }> {
  const settings = settingsManager.getSettings();
  const [projects, memories, logs] = ['projects', 'memories', 'logs'].map((name) =>
    resolveWithinRoot(profileDir, name),
  );
  if (!projects?.ok || !memories?.ok || !logs?.ok) {
    throw new Error('Active profile storage paths could not be resolved safely');
  }
  const projectsProof = resolveProfileStorageOverride(profileDir, settings.projectsPath, projects);
  const memoryProof = resolveProfileStorageOverride(profileDir, settings.memoryPath, memories);
  const projectsPath = projectsProof.path;
  const memoryPath = memoryProof.path;

  if (projectsPath !== settings.projectsPath || memoryPath !== settings.memoryPath) {
    try {
      await settingsManager.saveSettings({ projectsPath, memoryPath });
    } catch {
      // This run works with the right paths all the same, and the next start tries again.
    }
  }
  for (const proof of [projectsProof, memoryProof, logs]) createFolder(proof);
  return {
    resolvedPaths: { projectsPath, memoryPath, codebasePath: settings.codebasePath || '' },
    logsDir: logs.path,
  };
}

function resolveProfileStorageOverride(
  profileDir: string,
  storedPath: unknown,
  defaultProof: PathProof,
): PathProof {
  if (typeof storedPath !== 'string' || !isAbsolute(storedPath)) return defaultProof;
  const stored = resolveWithinRoot(profileDir, relative(profileDir, storedPath));
  return stored.ok ? stored : defaultProof;
}

function createFolder(proof: PathResult): void {
  if (proof.ok && existsSync(proof.path)) return;
  const current = revalidateWithinRoot(proof);
  if (!current.ok) throw new Error(current.error.message);
  mkdirSync(current.path, { recursive: true });
}
