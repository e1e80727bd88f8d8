import { readFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { createJsonContent, type JsonContent, type JsonFileOptions } from './json-content.js';
import { isMissing } from './json-file.js';
import { makeFolderSync } from './make-folder.js';
import { rescueJsonSync } from './rescue-json.js';
import { writeFileAtomicSync } from './write-atomic.js';

/**
 * Like `createJsonFile`, for small files whose readers cannot wait, such as the settings at the start. Every change is one
 * step, so that no other one of this process gets in between.
 */
export function createJsonFileSync<T>(options: JsonFileOptions<T>) {
  const { path, mode } = options;
  const content = createJsonContent(options);

  function inspect(): JsonContent<T> {
    const text = readIfPresentSync(path);
    return content.readWhole(text) ?? content.readRest(rescueJsonSync(text!, content.listNames()));
  }

  /** Throws when the file is there but cannot be read, which says nothing about its content. */
  function read(): T {
    return content.tryToMend(inspect());
  }

  /** Lets `work` alter the value, writes it, and answers what `work` answers. When that throws, nothing is written. */
  function edit<Result>(work: (value: T) => Result): Result {
    const stored = inspect();
    const refusal = content.findRefusal(stored);
    if (refusal) throw refusal;
    const result = work(stored.value);
    content.mend(stored);
    write(stored.value);
    return result;
  }

  function write(value: T): void {
    makeFolderSync(dirname(path));
    writeFileAtomicSync(path, content.toText(value), { mode });
  }

  return { path, read, edit, write };
}

export function readIfPresentSync(path: string): string | null {
  try {
    return readFileSync(path, 'utf8');
  } catch (error) {
    if (isMissing(error)) return null;
    throw error;
  }
}
