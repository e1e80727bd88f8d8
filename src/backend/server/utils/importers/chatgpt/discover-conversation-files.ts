import { posix } from 'node:path';
import type { FileSource, SourceFile } from '#base/archives/file-source.js';

const NUMBERED_FILE = /^conversations-\d+\.json$/i;
const SINGLE_FILE = /^conversations\.json$/i;

/** An export may be chosen by its top folder or by one inside, whose names have changed over the years. */
const KNOWN_FOLDERS = [
  /^\.$/,
  /^Conversations$/,
  /^User Online Activity\/Conversations$/,
  /^(User Online Activity\/)?[^/]{0,200}conversations[^/]{0,200}-chatgpt-[^/]{0,200}$/i,
];

/** The files that hold an export's conversations, in order; older ones lie in a single file. */
export function discoverConversationFiles(
  files: readonly SourceFile[],
  kind: FileSource['kind'],
): SourceFile[] {
  return findNamed(NUMBERED_FILE) ?? findNamed(SINGLE_FILE) ?? [];

  function findNamed(name: RegExp): SourceFile[] | undefined {
    const named = files.filter(({ path }) => name.test(posix.basename(path)));
    const known = KNOWN_FOLDERS.map((folder) => named.filter(({ path }) => folder.test(posix.dirname(path))));
    const found = known.find((group) => group.length > 0);
    // People also pack the folder that they had unpacked.
    return found ?? (kind === 'archive' && named.length > 0 ? named : undefined);
  }
}
