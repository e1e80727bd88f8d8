import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync } from 'node:fs';
import { mkdir, readdir, readFile } from 'node:fs/promises';
import { join, relative, sep } from 'node:path';
import type { DebugLog } from '#base/debug-log.js';
import { decodeText } from '#base/text/decode-text.js';
import { createDeletedFilter } from '#store/imports/deleted-imports.js';
import type { MemoryManager } from '#store/memory-manager.js';
import type { SettingsValues } from '../../../settings/settings.js';
import { getMarkdownFolder } from './onenote-folders.js';

type ExporterRun = {
  settings: Pick<SettingsValues, 'onenoteAutoConvert' | 'onenoteMdExporterPath'>;
  notebook: string;
  memoryPath: string;
  memoryManager: Pick<MemoryManager, 'addMemory' | 'readDeletedImports'>;
  debugLog: DebugLog;
};

/**
 * Runs the program that the user has chosen to turn notebooks into Markdown, and remembers the pages it writes. Answers the
 * folder where it has worked, or null when there is no such program or it does not start.
 */
export async function runOneNoteExporter(run: ExporterRun): Promise<string | null> {
  const { settings, notebook, memoryPath, debugLog } = run;
  const program = settings.onenoteMdExporterPath?.trim();
  if (settings.onenoteAutoConvert !== true || !program || !existsSync(program)) return null;
  const folder = getMarkdownFolder(memoryPath, notebook);
  try {
    await mkdir(folder, { recursive: true });
    // It may ask in a window of its own which notebook is meant, so it gets all the time it takes.
    const exporter = spawn(program, [], { cwd: folder, windowsHide: true, stdio: 'ignore' });
    await once(exporter, 'exit');
  } catch {
    debugLog('[onenote] the exporter did not start');
    return null;
  }
  // The answer need not wait for the memories.
  void rememberPages(folder, run).catch(() => debugLog('[onenote] pages could not be remembered'));
  return folder;
}

async function rememberPages(folder: string, { notebook, memoryManager }: ExporterRun): Promise<void> {
  const isDeleted = createDeletedFilter(await memoryManager.readDeletedImports());
  for (const entry of await readdir(folder, { recursive: true, withFileTypes: true })) {
    if (!entry.isFile() || !/\.md$/i.test(entry.name)) continue;
    const path = join(entry.parentPath, entry.name);
    const content = decodeText(await readFile(path));
    if (!content || isDeleted({ content })) continue;
    await memoryManager.addMemory({
      type: 'document_chunk',
      content,
      tags: [
        'source:onenote',
        'converted:markdown',
        `source_document:${notebook}`,
        `path:${relative(folder, path).replaceAll(sep, '/')}`,
      ],
      timestamp: new Date().toISOString(),
    });
  }
}
