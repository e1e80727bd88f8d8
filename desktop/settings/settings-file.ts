import { mkdirSync, readFileSync, renameSync, rmSync } from 'node:fs';
import { dirname } from 'node:path';
import { isMissing } from '../../src/backend/base/files/json-file.js';
import { writeFileAtomicSync } from '../../src/backend/base/files/write-atomic.js';
import { isRecord, type JsonRecord } from '../../src/shared/records.js';

type StoredSettings =
  { state: 'missing' | 'damaged' } | { state: 'readable'; content: JsonRecord; text: string };

/** The settings as they lie on disk, with the provider keys sealed. All work is synchronous: saves never interleave. */
export function createSettingsFile(path: string) {
  /** Throws when the file is there but cannot be read, which says nothing about its content. */
  function read(): StoredSettings {
    let text: string;
    try {
      text = readFileSync(path, 'utf8');
    } catch (error) {
      if (isMissing(error)) return { state: 'missing' };
      throw error;
    }
    try {
      const content: unknown = JSON.parse(text);
      return isRecord(content) ? { state: 'readable', content, text } : { state: 'damaged' };
    } catch {
      return { state: 'damaged' };
    }
  }

  function write(content: object): void {
    mkdirSync(dirname(path), { recursive: true });
    writeFileAtomicSync(path, serializeSettings(content), { mode: 0o600 });
  }

  /** Keeps a damaged file beside its place: it may hold keys, devices and consents that can still be rescued. */
  function setAside(): void {
    renameSync(path, `${path}.damaged-${new Date().toISOString().replaceAll(/[:.]/g, '-')}`);
  }

  function remove(): void {
    rmSync(path, { force: true });
  }

  return { path, read, write, setAside, remove };
}

export function serializeSettings(content: object): string {
  return `${JSON.stringify(content, null, 2)}\n`;
}
