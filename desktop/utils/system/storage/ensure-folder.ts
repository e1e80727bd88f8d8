import { existsSync } from 'node:fs';
import { mkdir } from 'node:fs/promises';
import { type PathResult, revalidateWithinRoot } from '#base/paths/path-policy.js';

/** Creates the folder that `resolve` proves, when it is missing. The answer is a proof of the folder as it is then. */
export async function ensureFolder(resolve: () => PathResult | Promise<PathResult>): Promise<PathResult> {
  const folder = await resolve();
  if (!folder.ok || existsSync(folder.path)) return folder;
  const current = revalidateWithinRoot(folder);
  if (!current.ok) return current;
  await mkdir(current.path, { recursive: true });
  return resolve();
}
