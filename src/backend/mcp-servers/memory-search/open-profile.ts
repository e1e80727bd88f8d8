import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { isWithinRoot } from '#base/paths/canonical-path.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';

const PATIENCE_MS = 10_000;

/**
 * Whether the application runs with another profile than the one that has these memories. People who share a computer
 * share the settings of their assistants, too.
 */
export async function isOtherProfileOpen(memoryRoot: string, dataRoot: string): Promise<boolean> {
  try {
    const [port, token] = await Promise.all(
      ['server-port', 'server-auth'].map((name) => readFile(join(dataRoot, 'logs', name), 'utf8')),
    );
    const answer = await fetch(`http://127.0.0.1:${port}/api/active-profile`, {
      headers: { 'x-kestrelbay-auth': token! },
      signal: AbortSignal.timeout(PATIENCE_MS),
    });
    const openDir = textOf(recordOf(await answer.json()).userDataRoot);
    return openDir !== '' && !isWithinRoot(openDir, memoryRoot);
  } catch (error) {
    if (error instanceof DOMException)
      throw new Error('Kestrelbay does not say whose profile is open', { cause: error });
    // It does not run.
    return false;
  }
}
