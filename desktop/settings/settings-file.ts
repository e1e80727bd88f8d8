import { mkdirSync, readFileSync, rmSync } from 'node:fs';
import { dirname } from 'node:path';
import { isMissing } from '../../src/backend/base/files/json-file.js';
import { setAside } from '../../src/backend/base/files/set-aside.js';
import { writeFileAtomic, writeFileAtomicSync } from '../../src/backend/base/files/write-atomic.js';
import { isRecord, type JsonRecord } from '../../src/shared/unknown-values.js';

type StoredSettings = { content: JsonRecord; text: string };

/** The settings as they lie on disk, with the provider keys sealed. */
export function createSettingsFile(path: string) {
  /**
   * Null when there are none. A damaged file is set aside, as it may hold keys, devices and consents that can still be
   * rescued. Throws when the file is there but cannot be read, which says nothing about its content.
   */
  function read(): StoredSettings | null {
    const text = readText();
    if (text === null) return null;
    const content = parseSettings(text);
    if (!content) setAside(path);
    return content && { content, text };
  }

  function readText(): string | null {
    try {
      return readFileSync(path, 'utf8');
    } catch (error) {
      if (isMissing(error)) return null;
      throw error;
    }
  }

  /** Done when it returns: saves never interleave. */
  function write(content: object): void {
    mkdirSync(dirname(path), { recursive: true });
    writeFileAtomicSync(path, serializeSettings(content), { mode: 0o600 });
  }

  /** Lets others work while the disk does. Answers false, and writes nothing, when somebody has saved meanwhile. */
  async function replace(content: object): Promise<boolean> {
    const previousText = readText();
    let isUnchanged = false;
    const mayReplace = () => {
      isUnchanged = readText() === previousText;
      return isUnchanged;
    };
    await writeFileAtomic(path, serializeSettings(content), { mode: 0o600, mayReplace });
    return isUnchanged;
  }

  function remove(): void {
    rmSync(path, { force: true });
  }

  return { path, read, write, replace, remove };
}

export function serializeSettings(content: object): string {
  return `${JSON.stringify(content, null, 2)}\n`;
}

function parseSettings(text: string): JsonRecord | null {
  try {
    const content: unknown = JSON.parse(text);
    return isRecord(content) ? content : null;
  } catch {
    return null;
  }
}
