import { isUtf8 } from 'node:buffer';
import { resolve } from 'node:path';
import { fileQueue } from '#base/files/work-queue.js';
import { type createFileOperations, type ProjectId, requireProject } from './file-operations.js';
import type { ResolveSafePath } from './resolve-safe-path.js';

type EditOperationsOptions = Pick<ReturnType<typeof createFileOperations>, 'readText' | 'replaceFile'> & {
  resolveSafePath: ResolveSafePath;
};

/** What a model may change within text files. Lines end at line feeds, and one at the end begins a last, empty line. */
export function createEditOperations({ resolveSafePath, readText, replaceFile }: EditOperationsOptions) {
  /** Lines count from 1; the last one is replaced, too. */
  async function editFileSection(
    filePath: string,
    startLine: number,
    endLine: number,
    newText: string,
    projectId: ProjectId,
  ): Promise<void> {
    requireProject(projectId, 'edit file section');
    await changeLines(filePath, projectId, (lines) => {
      if (![startLine, endLine].every((line) => line >= 1 && line <= lines.length)) {
        throw new Error(
          `Invalid line numbers: startLine=${startLine}, endLine=${endLine}, file has ${lines.length} lines`,
        );
      }
      if (startLine > endLine) {
        throw new Error(`Invalid line range: startLine (${startLine}) must be <= endLine (${endLine})`);
      }
      return lines.toSpliced(startLine - 1, endLine - startLine + 1, ...newText.split('\n'));
    });
  }

  /** The text goes after that many lines. */
  async function insertLines(
    filePath: string,
    lineNumber: number,
    text: string,
    projectId: ProjectId,
  ): Promise<void> {
    requireProject(projectId, 'insert lines');
    await changeLines(filePath, projectId, (lines) => {
      if (!(lineNumber >= 0 && lineNumber <= lines.length)) {
        throw new Error(`Invalid line number: ${lineNumber}, file has ${lines.length} lines`);
      }
      return lines.toSpliced(lineNumber, 0, ...text.split('\n'));
    });
  }

  /** Takes every character as it stands. Answers how often the text was replaced. */
  async function findAndReplace(
    filePath: string,
    searchText: string,
    replacement: string,
    replaceAll = false,
    projectId?: ProjectId,
  ): Promise<number> {
    requireProject(projectId, 'find and replace');
    if (!searchText) throw new Error('The text to find must not be empty');
    let count = 0;
    await changeText(filePath, projectId, (text) => {
      const [start = '', ...rest] = text.split(searchText);
      count = replaceAll ? rest.length : Math.min(rest.length, 1);
      if (count === 0) return null;
      return start + replacement + rest.join(replaceAll ? replacement : searchText);
    });
    return count;
  }

  function changeLines(filePath: string, projectId: ProjectId, change: (lines: string[]) => string[]) {
    return changeText(filePath, projectId, (text) => change(text.split('\n')).join('\n'));
  }

  /** Leaves the file alone when `change` answers null. */
  async function changeText(
    filePath: string,
    projectId: ProjectId,
    change: (text: string) => string | null,
  ): Promise<void> {
    const path = await resolveSafePath(filePath, 'read', projectId);
    await fileQueue.run(resolve(path), async () => {
      const bytes = await readText(filePath, projectId);
      // The letters of other encodings would not survive the way there and back.
      if (!isUtf8(bytes)) throw new Error(`File is not UTF-8 text and was left as it is: ${filePath}`);
      const changed = change(bytes.toString('utf8'));
      if (changed !== null) await replaceFile(await resolveSafePath(filePath, 'write', projectId), changed);
    });
  }

  return { editFileSection, insertLines, findAndReplace };
}
