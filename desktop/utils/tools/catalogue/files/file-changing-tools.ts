import { existsSync } from 'node:fs';
import { copyFile, mkdir, stat } from 'node:fs/promises';
import { dirname } from 'node:path';
import { rename } from '#base/files/rename-and-remove.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { requireSafe } from '../../../system/http/refusal.js';
import { removeThumbnail } from '../../../system/images/image-thumbnails.js';
import {
  changeStorage,
  deleteStorageFile,
  pathNow,
  writeStorageFile,
} from '../../../system/storage/change-file.js';
import { ensureFolder } from '../../../system/storage/ensure-folder.js';
import { isLostWhenReplaced, moveFileVersions } from '../../../system/storage/file-versions.js';
import { readCount, requireContent, requireText } from '../arguments.js';
import type { BuiltInTool, ToolCall } from '../built-in-tool.js';
import { describeParameters, number, text } from '../parameters.js';
import { askToSteer } from './ask-to-steer.js';
import { changeTextFile, withPlainBreaks } from './text-files.js';
import { openWorkspace, orMissing, requirePath } from './workspace.js';

const filePath = text();
const sourcePath = text();
const destinationPath = text('Must be free');

export const fileChangingTools: BuiltInTool[] = [
  {
    name: 'write_file_content',
    aliases: ['fs-write', 'fs_write'],
    description:
      'Writes a text file and its folders. It replaces the whole file, so give the complete content.',
    parameters: describeParameters({ filePath: text('Such as src/index.ts'), content: text() }, [
      'filePath',
      'content',
    ]),
    needsYes: askToReplace,
    run: writeFile,
  },
  {
    name: 'edit_file_section',
    description: 'Replaces some lines of a text file. Read the file first: the lines count from 1.',
    parameters: describeParameters(
      {
        filePath,
        startLine: number(),
        endLine: number('Replaced as well'),
        newContent: text('Empty to delete'),
      },
      ['filePath', 'startLine', 'endLine', 'newContent'],
    ),
    needsYes: askToSteer,
    run: replaceLines,
  },
  {
    name: 'insert_lines',
    description: 'Puts new lines into a text file without replacing any.',
    parameters: describeParameters(
      {
        filePath,
        lineNumber: number('They go before it; the last + 1 appends'),
        content: text(),
      },
      ['filePath', 'lineNumber', 'content'],
    ),
    needsYes: askToSteer,
    run: insertLines,
  },
  {
    name: 'find_and_replace',
    description: 'Replaces a text wherever it stands in a file. Blanks count, too.',
    parameters: describeParameters({ filePath, find: text(), replace: text() }, [
      'filePath',
      'find',
      'replace',
    ]),
    needsYes: askToSteer,
    run: findAndReplace,
  },
  {
    name: 'create_directory',
    description: 'Creates a folder.',
    parameters: describeParameters({ path: text() }, ['path']),
    needsYes: false,
    run: createFolder,
  },
  {
    name: 'move_file',
    description: 'Moves or renames a file or folder.',
    parameters: describeParameters({ sourcePath, destinationPath }, ['sourcePath', 'destinationPath']),
    needsYes: askToSteer,
    run: (args, call) => transfer(args, call, moveWithTraces),
  },
  {
    name: 'copy_file',
    description: 'Copies a file.',
    parameters: describeParameters({ sourcePath, destinationPath }, ['sourcePath', 'destinationPath']),
    needsYes: askToSteer,
    run: (args, call) => transfer(args, call, copyFile),
  },
  {
    name: 'delete_file',
    description: 'Deletes a file for good. Only when the user asks for it.',
    parameters: describeParameters({ filePath }, ['filePath']),
    needsYes: (args) => ({
      title: `Delete “${requirePath(args)}”?`,
      message: 'This file of your project is gone for good then.',
      confirmLabel: 'Delete',
      isDestructive: true,
    }),
    run: deleteFile,
  },
];

/** Texts have earlier versions; a picture has none. */
async function askToReplace(args: JsonRecord, call: ToolCall) {
  const { locate } = await openWorkspace(args, call);
  const path = requirePath(args);
  if (!(await isLostWhenReplaced(locate(path).path))) return askToSteer(args, call);
  return {
    title: `Replace “${path}”?`,
    message: 'A text takes the place of this file of your project. What it holds now is gone for good then.',
    confirmLabel: 'Replace',
    isDestructive: true,
  };
}

async function writeFile(args: JsonRecord, call: ToolCall) {
  const { locate } = await openWorkspace(args, call);
  const path = requirePath(args);
  const content = requireContent(args, 'content');
  await writeStorageFile(locate(path), content);
  return { success: true, filePath: path, size: Buffer.byteLength(content) };
}

function replaceLines(args: JsonRecord, call: ToolCall) {
  const newContent = readLines(args, 'newContent');
  return editLines(args, call, (lines) => {
    const start = readCount(args, 'startLine', { fallback: 0, min: 0, max: lines.length + 1 });
    const end = readCount(args, 'endLine', { fallback: 0, min: 0, max: lines.length + 1 });
    if (start < 1 || end < start || end > lines.length) {
      throw new Error(`startLine and endLine must lie between 1 and ${lines.length}`);
    }
    lines.splice(start - 1, end - start + 1, ...(args.newContent === '' ? [] : [newContent]));
  });
}

function insertLines(args: JsonRecord, call: ToolCall) {
  const content = readLines(args, 'content');
  return editLines(args, call, (lines) => {
    const place = readCount(args, 'lineNumber', { fallback: 0, min: 0, max: lines.length + 2 });
    if (place < 1 || place > lines.length + 1) {
      throw new Error(`lineNumber must lie between 1 and ${lines.length + 1}`);
    }
    lines.splice(place - 1, 0, content);
  });
}

/** Whole lines end with a line break already, so that one at the end means no further line. */
function readLines(args: JsonRecord, name: string): string {
  return withPlainBreaks(requireContent(args, name)).replace(/\n$/, '');
}

async function editLines(args: JsonRecord, call: ToolCall, edit: (lines: string[]) => void) {
  const { locate } = await openWorkspace(args, call);
  const path = requirePath(args);
  const change = (content: string) => {
    // The line break at the end of a file begins no further line.
    const ending = content.endsWith('\n') ? '\n' : '';
    const lines = content.slice(0, content.length - ending.length).split('\n');
    edit(lines);
    return lines.length > 0 ? lines.join('\n') + ending : '';
  };
  const size = await orMissing(path, changeTextFile(locate(path), change));
  return { success: true, filePath: path, size };
}

async function findAndReplace(args: JsonRecord, call: ToolCall) {
  const { locate } = await openWorkspace(args, call);
  const path = requirePath(args);
  const find = withPlainBreaks(requireContent(args, 'find'));
  const replace = withPlainBreaks(requireContent(args, 'replace'));
  if (!find) throw new Error('find is required');
  let replacements = 0;
  const change = (content: string) => {
    const parts = content.split(find);
    replacements = parts.length - 1;
    if (replacements === 0) throw new Error(`The text was not found in ${path}. Read the file again.`);
    return parts.join(replace);
  };
  const size = await orMissing(path, changeTextFile(locate(path), change));
  return { success: true, filePath: path, size, replacements };
}

async function createFolder(args: JsonRecord, call: ToolCall) {
  const { locate } = await openWorkspace(args, call);
  const path = requirePath(args);
  const folder = requireSafe(await ensureFolder(() => locate(path)));
  if (!(await stat(folder.path)).isDirectory()) throw new Error(`${path} exists already, and is a file`);
  return { success: true, path };
}

async function transfer(
  args: JsonRecord,
  call: ToolCall,
  carry: (from: string, to: string) => Promise<void>,
) {
  const { locate } = await openWorkspace(args, call);
  const from = requireText(args, 'sourcePath');
  const to = requireText(args, 'destinationPath');
  const source = locate(from);
  const destination = locate(to);
  if (!existsSync(source.path)) throw new Error(`File not found: ${from}`);
  // Whoever else writes there waits, since a move replaces what it finds.
  await changeStorage(destination, async () => {
    if (existsSync(destination.path)) throw new Error(`${to} exists already`);
    await mkdir(dirname(pathNow(destination)), { recursive: true });
    await carry(pathNow(source), pathNow(destination));
  });
  return { success: true, sourcePath: from, destinationPath: to };
}

/** With what is kept of it elsewhere, which would outlast the file. Where that cannot follow, the file has moved all the same. */
async function moveWithTraces(from: string, to: string): Promise<void> {
  await rename(from, to);
  await Promise.allSettled([moveFileVersions(from, to), removeThumbnail(from)]);
}

async function deleteFile(args: JsonRecord, call: ToolCall) {
  const { locate } = await openWorkspace(args, call);
  const path = requirePath(args);
  const file = locate(path);
  const stats = await orMissing(path, stat(file.path));
  if (stats.isDirectory()) throw new Error('Only files can be deleted, not folders');
  await deleteStorageFile(file);
  return { success: true, filePath: path };
}
