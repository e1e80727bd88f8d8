import { readdir, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { createJsonFile } from '#base/files/json-file.js';
import { rm } from '#base/files/rename-and-remove.js';
import type { UnfinishedDownload } from '#shared/models/local-models.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import type { HubFile } from './model-hub.js';

/** Lies beside the part, and tells what it is to become. */
type Note = { version: string; size: number; modelUri: string | null };

type Leftover = { name: string; bytes: number } & Note;

const MEBIBYTE = 1024 ** 2;
const NOTE = /\.json$/;
/** The second one is that of other programs. */
const PART = /\.(?:part|ipull)$/;

/** Until a file is complete, it bears a name that is no model's. */
export function partOf(fileName: string): string {
  return `${fileName}.part`;
}

/** What broken connections and crashes leave of downloads: gigabytes, to go on from or to remove. */
export function createUnfinishedDownloads(modelsDir: string) {
  /** The parts that somebody is downloading now. */
  const present = new Set<string>();

  const noteOf = (part: string) =>
    createJsonFile<Note>({
      path: join(modelsDir, `${part}.json`),
      parse(value) {
        const { version, size, modelUri } = recordOf(value);
        return { version: textOf(version), size: Number(size) || 0, modelUri: textOf(modelUri) || null };
      },
      empty: () => ({ version: '', size: 0, modelUri: null }),
    });

  /** To be called before the first byte. Two downloads into the same file would spoil it. */
  async function begin(files: HubFile[], modelUri: string | null): Promise<void> {
    const parts = files.map(({ fileName }) => partOf(fileName));
    if (parts.some((part) => present.has(part))) throw new Error('This file is already being downloaded.');
    for (const part of parts) present.add(part);
    try {
      for (const file of files) await prepare(file, modelUri);
    } catch (error) {
      await end(files, { isToGoOn: true });
      throw error;
    }
  }

  /** Parts of other versions go: nobody could tell the two apart later. */
  async function prepare({ fileName, version, size }: HubFile, modelUri: string | null): Promise<void> {
    const part = partOf(fileName);
    const note = noteOf(part);
    const known = await note.read();
    if (!version || known.version !== version) await rm(join(modelsDir, part), { force: true });
    await note.update(() => ({ version, size: size ?? 0, modelUri }));
  }

  async function end(files: HubFile[], { isToGoOn }: { isToGoOn: boolean }): Promise<void> {
    const parts = files.map(({ fileName }) => partOf(fileName));
    const sizes = await Promise.all(parts.map(measure));
    if (!isToGoOn || sizes.every((size) => size === 0)) await removeParts(parts);
    for (const part of parts) present.delete(part);
  }

  async function removeParts(parts: string[]): Promise<void> {
    for (const part of parts) {
      await rm(join(modelsDir, part), { force: true });
      await noteOf(part).remove();
    }
  }

  /** The parts of one model are one download. */
  async function listGroups(): Promise<Leftover[][]> {
    const names = (await readdir(modelsDir).catch(() => [])).map((name) => name.replace(NOTE, ''));
    const groups = new Map<string, Leftover[]>();
    for (const name of [...new Set(names)].sort()) {
      if (!PART.test(name) || present.has(name)) continue;
      const leftover = { name, bytes: await measure(name), ...(await noteOf(name).read()) };
      const key = leftover.modelUri ?? name;
      groups.set(key, [...(groups.get(key) ?? []), leftover]);
    }
    return [...groups.values()];
  }

  async function list(): Promise<UnfinishedDownload[]> {
    return (await listGroups()).map((parts) => {
      const { name, modelUri } = parts[0]!;
      const received = parts.reduce((sum, { bytes }) => sum + bytes, 0);
      const total = parts.reduce((sum, { size }) => sum + size, 0);
      return {
        filename: name,
        modelUri,
        receivedMB: toMB(received),
        totalMB: total > 0 ? toMB(total) : null,
      };
    });
  }

  /** Takes a name of the list. */
  async function remove(filename: string): Promise<void> {
    const group = (await listGroups()).find((parts) => parts[0]!.name === filename) ?? [];
    await removeParts(group.map(({ name }) => name));
  }

  /** What a file takes of the disk: some programs write its end first. */
  async function measure(name: string): Promise<number> {
    const found = await stat(join(modelsDir, name)).catch(() => null);
    return found ? Math.min(found.size, found.blocks * 512 || found.size) : 0;
  }

  return { begin, end, list, remove };
}

function toMB(bytes: number): number {
  return Math.round(bytes / MEBIBYTE);
}
