import { createJsonFileSync, readIfPresentSync } from '#base/files/json-file-sync.js';
import { rmSync } from '#base/files/rename-and-remove.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { isRecord, type JsonRecord } from '#shared/values/unknown-values.js';

/**
 * The settings as they lie on disk, with the provider keys sealed. Reading answers null when there are none, and throws
 * when the file is there but cannot be read, which says nothing about its content.
 */
export function createSettingsFile(path: string) {
  const file = createJsonFileSync<JsonRecord | null>({
    path,
    parse(value) {
      if (!isRecord(value)) throw new Error('Not settings');
      return value;
    },
    empty: () => null,
    mode: 0o600,
  });

  /** Done when it returns: saves never interleave. */
  function write(content: object): void {
    file.write({ ...content });
  }

  function writeIfChanged(content: object): void {
    if (readIfPresentSync(path) !== serialize(content)) write(content);
  }

  /** Lets others work while the disk does. Answers false, and writes nothing, when somebody has saved meanwhile. */
  async function replace(content: object): Promise<boolean> {
    const previousText = readIfPresentSync(path);
    let isUnchanged = false;
    const mayReplace = () => {
      isUnchanged = readIfPresentSync(path) === previousText;
      return isUnchanged;
    };
    await writeFileAtomic(path, serialize(content), { mode: 0o600, mayReplace });
    return isUnchanged;
  }

  function remove(): void {
    rmSync(path, { force: true });
  }

  return { path, read: file.read, write, writeIfChanged, replace, remove };
}

function serialize(content: object): string {
  return `${JSON.stringify(content, null, 2)}\n`;
}
