import { mkdir } from 'node:fs/promises';
import { basename, dirname } from 'node:path';
import { createPlaceFinder } from '#base/archives/extract-archive.js';
import { copySourceFile, type FileSource } from '#base/archives/file-source.js';
import { openArchive } from '#base/archives/open-archive.js';
import type { DebugLog } from '#base/debug-log.js';
import { copyWhole } from '#base/files/move-file.js';
import type { OneNoteZipImport } from '#shared/imports/onenote-import.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { getNotebookFolder, getNotebookName, keepUpload } from './onenote-folders.js';

const PAGE_FILE = /\.(?:one|onetoc2|html|mht|png|jpg|jpeg|pdf)$/i;

type ArchiveImport = {
  archivePath: string;
  /** As the user knows it. */
  archiveName: string;
  memoryPath: string;
  memoryManager: Pick<MemoryManager, 'addMemory'>;
  debugLog: DebugLog;
};

/** Remembers which files a notebook has, and unpacks them beside the memories. Rejects for what is no archive. */
export async function importNotebookArchive({
  archivePath,
  archiveName,
  memoryPath,
  memoryManager,
  debugLog,
}: ArchiveImport): Promise<Omit<OneNoteZipImport, 'markdownPath'>> {
  const notebook = getNotebookName(archiveName);
  const archive = await openArchive(archivePath);
  try {
    const pageFiles = archive.files.map(({ path }) => path).filter((path) => PAGE_FILE.test(path));
    const createdAt = new Date().toISOString();
    const total = archive.entryCount;
    await memoryManager.addMemory({
      type: 'onenote_index',
      content: JSON.stringify({ notebookName: notebook, totalFiles: total, pageFiles, createdAt }, null, 2),
      tags: ['source:onenote', 'format:zip', 'index'],
      timestamp: createdAt,
    });
    const unpacked = await unpack(archive).catch(() => {
      // What was written stays, and the user is told that it is not all.
      debugLog('[onenote] the notebook could not be unpacked to its end');
      return { extractedPath: null, extractedFiles: 0 };
    });
    return { indexed: pageFiles.length, total, notebook, ...unpacked };
  } finally {
    archive.close();
  }

  function unpack({ files }: FileSource) {
    return keepUpload(memoryPath, { originalname: archiveName, path: archivePath }, async (keptPath) => {
      // By the name that the archive has got here: the pages must replace none of another notebook.
      const extractedPath = getNotebookFolder(memoryPath, getNotebookName(basename(keptPath)));
      await mkdir(extractedPath, { recursive: true });
      await copyWhole(archivePath, keptPath);
      const findPlace = createPlaceFinder(extractedPath);
      for (const file of files) {
        const target = findPlace(file.path);
        await mkdir(dirname(target), { recursive: true });
        await copySourceFile(file, target);
      }
      return { extractedPath, extractedFiles: files.length };
    });
  }
}
