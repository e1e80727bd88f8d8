import { randomBytes } from 'node:crypto';
import { existsSync } from 'node:fs';
import { mkdir, readdir, readFile, stat } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { appendJsonLine, parseJsonLines } from '#base/files/json-lines.js';
import { readFolder } from '#base/files/read-folder.js';
import { rm } from '#base/files/rename-and-remove.js';
import { withoutSyncCopies } from '#base/files/sync-copies.js';
import { fileQueue } from '#base/files/work-queue.js';
import { getActiveDataRoot } from '#base/paths/data-root.js';
import { isSingleSegment } from '#base/paths/path-policy.js';
import type { BuilderSession } from '#shared/graph/ai-builders.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';

type ChatsOptions = {
  dataRoot: string;
  /** Of the folder in the profile. */
  folderName: string;
  /** What the builder makes is named here in a chat's first line. */
  nameField: 'serverName' | 'nodeName';
  /** The name of a chat that was given none. */
  unnamed: string;
};

const ENDING = '.jsonl';

export type BuilderChats = ReturnType<typeof createBuilderChats>;

/** The conversations with one builder: files of one turn a line, which only ever grow. */
export function createBuilderChats({ dataRoot, folderName, nameField, unnamed }: ChatsOptions) {
  async function getDir(): Promise<string> {
    const folder = join(getActiveDataRoot(dataRoot), folderName);
    await mkdir(folder, { recursive: true });
    return folder;
  }

  /** The last written first. */
  async function list(): Promise<BuilderSession[]> {
    const folder = await getDir();
    const entries = await readFolder(folder);
    const files = entries.filter((entry) => entry.isFile() && entry.name.endsWith(ENDING));
    const names = withoutSyncCopies(files.map(({ name }) => name));
    const chats = await Promise.all(names.map((name) => describe(folder, name)));
    return chats.toSorted((a, b) => b.updatedAt.localeCompare(a.updatedAt));
  }

  async function describe(folder: string, fileName: string): Promise<BuilderSession> {
    const path = join(folder, fileName);
    const [{ birthtime, mtime, size }, metadata] = await Promise.all([stat(path), readMetadata(path)]);
    return {
      id: fileName.slice(0, -ENDING.length),
      [nameField]: textOf(metadata[nameField]) || 'Untitled',
      createdAt: textOf(metadata.createdAt) || birthtime.toISOString(),
      updatedAt: mtime.toISOString(),
      size,
    };
  }

  async function create(givenName: unknown): Promise<{ builderId: string; name: string }> {
    const builderId = `builder-${randomBytes(6).toString('base64url')}`;
    const name = textOf(givenName) || unnamed;
    const metadata = { [nameField]: name, createdAt: new Date().toISOString(), builderId };
    await appendJsonLine(join(await getDir(), builderId + ENDING), { type: 'metadata', metadata });
    return { builderId, name };
  }

  /** Undefined for an id that cannot name a chat. */
  async function locate(builderId: string): Promise<string | undefined> {
    return isSingleSegment(builderId) ? join(await getDir(), builderId + ENDING) : undefined;
  }

  /** Undefined when there is no such chat. */
  async function find(builderId: string): Promise<string | undefined> {
    const path = await locate(builderId);
    return path && existsSync(path) ? path : undefined;
  }

  /** Deletes the chats whose name passes, and no other file. Those that cannot be read stay. */
  async function removeNamed(isMeant: (name: string) => boolean): Promise<void> {
    const folder = await getDir();
    for (const fileName of await readdir(folder)) {
      if (!fileName.endsWith(ENDING)) continue;
      const path = join(folder, fileName);
      const name = (await readMetadata(path).catch(() => undefined))?.[nameField];
      if (typeof name === 'string' && name && isMeant(name)) await remove(path);
    }
  }

  return { list, create, locate, find, removeNamed };
}

/** The turns in their order, the line with the chat's name first. */
export async function readTurns(path: string): Promise<unknown[]> {
  return withoutFailedTries(parseJsonLines(await readFile(path, 'utf8')));
}

/** What the user has sent again, since no answer had come, is there once. */
export function withoutFailedTries(turns: unknown[]): unknown[] {
  return turns.filter((turn, index) => {
    const [sent, next] = [recordOf(turn), recordOf(turns[index + 1])];
    return sent.type !== 'user' || next.type !== 'user' || sent.content !== next.content;
  });
}

/** After the writes that are under way, which would bring it back. */
export function remove(path: string): Promise<void> {
  return fileQueue.run(resolve(path), () => rm(path, { force: true }));
}

async function readMetadata(path: string) {
  const lines = (await readFile(path, 'utf8')).split('\n');
  const [first] = parseJsonLines(lines.find((line) => line.trim()) ?? '');
  return recordOf(recordOf(first).metadata);
}
