import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync } from 'node:fs';
import { mkdir, readFile } from 'node:fs/promises';
import { type FileSource, openFileSource } from '#base/archives/file-source.js';
import type { DebugLog } from '#base/debug-log.js';
import { terminateManagedProcess } from '#base/processes/terminate-process.js';
import { decodeText } from '#base/text/decode-text.js';
import type { ConversionProblem, OneNoteZipImport } from '#shared/imports/onenote-import.js';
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
  signal: AbortSignal;
};

/**
 * Runs the program that the user has chosen to turn notebooks into Markdown, and remembers the pages it writes. Answers the
 * folder where it has worked, or null when it has not, and why there may be no pages.
 */
export async function runOneNoteExporter(
  run: ExporterRun,
): Promise<Pick<OneNoteZipImport, 'markdownPath' | 'conversionProblem'>> {
  const { settings, notebook, memoryPath, debugLog, signal } = run;
  const program = settings.onenoteMdExporterPath?.trim();
  if (settings.onenoteAutoConvert !== true || !program) return { markdownPath: null };
  if (!existsSync(program)) return { markdownPath: null, conversionProblem: 'missing' };
  const folder = getMarkdownFolder(memoryPath, notebook);
  let exitCode: number | null;
  try {
    await mkdir(folder, { recursive: true });
    if (signal.aborted) return { markdownPath: null, conversionProblem: 'stopped' };
    // It may ask in a window of its own which notebook is meant, so it gets all the time it takes.
    const exporter = spawn(program, [], { cwd: folder, windowsHide: true, stdio: 'ignore' });
    signal.addEventListener('abort', () => terminateManagedProcess(exporter), { once: true });
    [exitCode] = await once(exporter, 'exit');
  } catch {
    debugLog('[onenote] the exporter did not start');
    return { markdownPath: null, conversionProblem: 'failed' };
  }
  const { files } = await openFileSource(folder);
  const pages = files.filter(({ path }) => /\.md$/i.test(path));
  // The answer need not wait for the memories.
  void rememberPages(pages, run).catch(() => debugLog('[onenote] pages could not be remembered'));
  const conversionProblem = findProblem();
  return { markdownPath: folder, ...(conversionProblem && { conversionProblem }) };

  function findProblem(): ConversionProblem | undefined {
    if (signal.aborted) return 'stopped';
    if (exitCode !== 0) return 'failed';
    return pages.length === 0 ? 'no-pages' : undefined;
  }
}

async function rememberPages(
  pages: FileSource['files'],
  { notebook, memoryManager }: ExporterRun,
): Promise<void> {
  const isDeleted = createDeletedFilter(await memoryManager.readDeletedImports());
  for (const { path, location } of pages) {
    const content = decodeText(await readFile(location!));
    if (!content || isDeleted({ content })) continue;
    await memoryManager.addMemory({
      type: 'document_chunk',
      content,
      tags: ['source:onenote', 'converted:markdown', `source_document:${notebook}`, `path:${path}`],
      timestamp: new Date().toISOString(),
    });
  }
}
