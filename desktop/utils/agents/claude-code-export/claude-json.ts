import { chmod, stat } from 'node:fs/promises';
import { readIfPresent } from '#base/files/json-file.js';
import { fileQueue } from '#base/files/work-queue.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { errorMessage, isRecord, type JsonRecord } from '#shared/values/unknown-values.js';
import type { BridgeEntry } from '../assistant-configs/bridge-entry.js';

export const SERVER_KEY = 'kestrelbay-external';

type ClaudeJson = { settings: JsonRecord; servers: JsonRecord };

/** The settings of Claude Code, which hold far more than servers. Throws when they have an unknown shape. */
export async function readClaudeJson(path: string): Promise<ClaudeJson> {
  const text = (await readIfPresent(path))?.trim();
  const settings: unknown = text ? (JSON.parse(text) ?? {}) : {};
  if (!isRecord(settings)) throw new Error('The file holds no object');
  const servers = settings.mcpServers ?? {};
  if (!isRecord(servers)) throw new Error('"mcpServers" is no object');
  return { settings, servers };
}

export function isRegistered({ servers }: ClaudeJson): boolean {
  return Object.hasOwn(servers, SERVER_KEY) && servers[SERVER_KEY] !== null;
}

export class UnusableSettings extends Error {
  constructor(
    readonly path: string,
    reason: string,
  ) {
    super(
      `Existing ~/.claude.json is not valid JSON — refusing to overwrite. Fix the file manually first. (${reason})`,
    );
  }
}

/** Adds or renews the entry and leaves everything else as it is. */
export function registerServer(path: string, entry: BridgeEntry) {
  return fileQueue.run(path, async () => {
    const found = await readClaudeJson(path).catch((error: unknown) => {
      throw new UnusableSettings(path, errorMessage(error));
    });
    const mcpServers = { ...found.servers, [SERVER_KEY]: entry };
    // It may hold the user's credentials, so nobody else may get to read it.
    const mode = await stat(path).then(
      (stats) => stats.mode & 0o777,
      () => 0o600,
    );
    await writeFileAtomic(path, JSON.stringify({ ...found.settings, mcpServers }, null, 2), { mode });
    // What the system takes away from the rights of new files was given to this one.
    await chmod(path, mode);
    return {
      previouslyRegistered: isRegistered(found),
      otherServers: Object.keys(mcpServers).filter((key) => key !== SERVER_KEY),
    };
  });
}
