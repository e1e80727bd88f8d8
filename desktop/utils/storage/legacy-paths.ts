import { existsSync, realpathSync } from 'node:fs';
import { relative } from 'node:path';
import { isWithinRoot } from '../../../src/backend/base/paths/canonical-path.js';

const ABSOLUTE_PATH = process.platform === 'win32' ? /^[A-Za-z]:[/\\]/ : /^\//;

/**
 * Graphs of early versions hold absolute paths. One that leads strictly inside the root becomes relative to it;
 * everything else is answered as it came, for the path policy to judge.
 */
export function relativizeLegacyAbsolute(root: string, filePath: unknown): unknown {
  if (typeof filePath !== 'string' || !ABSOLUTE_PATH.test(filePath)) return filePath;
  const canonical = existsSync(filePath) ? realpathSync.native(filePath) : filePath;
  return isWithinRoot(root, canonical) ? relative(root, canonical) || filePath : filePath;
}
