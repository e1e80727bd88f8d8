import { type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';

/** The files and artifacts that Claude has written in a thread so far, by their paths or ids. */
export type WrittenFiles = Map<string, string>;

/**
 * What the tool calls of a message have written, by their blocks: it stands nowhere else, and a later call names no more than
 * the passage that changes. `files` holds what was there before, and then what is there now.
 */
export function readWrittenFiles(
  blocks: readonly JsonRecord[],
  files: WrittenFiles,
): Map<JsonRecord, string> {
  const written = new Map<JsonRecord, string>();
  /** A file that is changed in many steps is told once. */
  const lastChanges = new Map<string, JsonRecord>();
  for (const block of blocks) {
    const { path, id, old_str, new_str } = recordOf(block.input);
    const name = textOf(path) || textOf(id);
    const whole = readWhole(block);
    const [before, passage, replacement] = [files.get(name), textOf(old_str), textOf(new_str)];
    if (whole) {
      files.set(name, whole);
      written.set(block, whole);
    } else if (passage && before?.includes(passage)) {
      const changed = before.replace(passage, () => replacement);
      files.set(name, changed);
      written.delete(lastChanges.get(name) ?? block);
      lastChanges.set(name, block);
      written.set(block, changed);
    } else if (replacement) {
      written.set(block, replacement);
    }
  }
  return written;
}

/** Whether a call names no more than a passage. */
export function changesFiles(block: JsonRecord): boolean {
  return recordOf(block.input).new_str !== undefined && !readWhole(block);
}

function readWhole({ input }: JsonRecord): string {
  const { file_text, content } = recordOf(input);
  return textOf(file_text) || textOf(content);
}
