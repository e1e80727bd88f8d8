import { execFile } from 'node:child_process';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { readFolder } from '#base/files/read-folder.js';

const run = promisify(execFile);

const MAX_OUTPUT_BYTES = 64 * 1024 * 1024;
const TREE_DEPTH = 2;

/** What a folder of code tells of a project's state. What cannot be found out stays empty. */
export async function takeCodeSnapshot(folder: string): Promise<string> {
  const [log, todos, tree] = await Promise.all([
    readOutput(folder, 'git', ['log', '--oneline', '-n', '30']),
    // Without a path it would wait for a text on its standard input.
    readOutput(folder, 'rg', ['-n', 'TODO|FIXME', '-g', '*.{ts,tsx,js,jsx,md}', '.']),
    listTree(folder),
  ]);
  return `Recent Git log:\n${log}\n\nTODO/FIXME lines:\n${todos}\n\nFolder tree (depth 2):\n${tree.join('\n')}`;
}

async function readOutput(folder: string, command: string, args: string[]): Promise<string> {
  try {
    return (await run(command, args, { cwd: folder, maxBuffer: MAX_OUTPUT_BYTES, windowsHide: true })).stdout;
  } catch {
    return '';
  }
}

/** Not by the system's own command, which is missing on many machines and knows no depth on Windows. */
async function listTree(folder: string, depth = 1): Promise<string[]> {
  const entries = await readFolder(folder).catch(() => []);
  const lines: string[] = [];
  for (const entry of entries.sort((a, b) => a.name.localeCompare(b.name))) {
    if (entry.name === 'node_modules' || entry.name.startsWith('.')) continue;
    lines.push(`${'  '.repeat(depth - 1)}${entry.name}${entry.isDirectory() ? '/' : ''}`);
    if (entry.isDirectory() && depth < TREE_DEPTH) {
      lines.push(...(await listTree(join(folder, entry.name), depth + 1)));
    }
  }
  return lines;
}
