import { createHash, randomBytes } from 'node:crypto';
import { createReadStream, mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join, resolve } from 'node:path';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { BackupNowAnswer } from '#shared/exports/data-management.js';
import { walkPart } from '../../utils/system/backups/backup-files.js';
import { importBackupAsProfile } from '../../utils/system/profiles/backup-extraction.js';
import { startBuiltApplication } from '../end-to-end/built-application.js';
import { type Measure, waitForDisk } from './measures.js';
import { selectProfile } from './select-profile.js';
import { watchApplication } from './watch-application.js';

const FILES = 100;
/** Pictures and films, which cannot be packed any smaller. */
const FILE_BYTES = 5 * 2 ** 20;

/** A backup of the whole profile while somebody works with it, and the profile that comes of it. */
export async function measureBackup(memoryPath: string): Promise<Measure[]> {
  const profileDir = dirname(memoryPath);
  const dataRoot = resolve(profileDir, '..', '..');
  const media = join(profileDir, 'files', 'media');
  const restored = join(dataRoot, 'restored');
  mkdirSync(media, { recursive: true });
  for (let file = 0; file < FILES; file++) writeFileSync(join(media, `${file}.mp4`), randomBytes(FILE_BYTES));
  waitForDisk();
  selectProfile(profileDir);
  const application = startBuiltApplication({ dataRoot, userDataDir: '' });
  try {
    const api = await application.connect();
    const watch = watchApplication(api, application.pid);
    const writingFrom = performance.now();
    const response = await api('/data/backup-now', {});
    const writing = (performance.now() - writingFrom) / 1000;
    const { longestAnswerMs, peakMegabytes } = await watch.end();
    if (!response.ok) throw new Error(await response.text());
    const { backupDir, fileName }: BackupNowAnswer = await response.json();

    const readingFrom = performance.now();
    await importBackupAsProfile({ archivePath: join(backupDir, fileName), profileRoot: restored });
    const reading = (performance.now() - readingFrom) / 1000;
    await compareFolders(memoryPath, join(restored, 'memories'));
    await compareFolders(media, join(restored, 'files', 'media'));
    return [
      { name: 'backup: written and read back', value: writing, unit: 's', target: 120 },
      {
        name: 'backup: longest wait for an answer meanwhile',
        value: longestAnswerMs,
        unit: 'ms',
        target: 100,
      },
      { name: 'backup: memory of the application', value: peakMegabytes, unit: 'MB', target: 1000 },
      { name: 'backup: import as a profile', value: reading, unit: 's', target: 120 },
    ];
  } finally {
    await application.quit();
    for (const folder of [media, restored]) rmSync(folder, { recursive: true, force: true });
  }
}

async function compareFolders(first: string, second: string): Promise<void> {
  const [expected, found] = [await hashFolder(first), await hashFolder(second)];
  if (expected.size === 0) throw new Error('There was nothing to compare');
  const differing = [...expected].filter(([name, hash]) => found.get(name) !== hash);
  if (differing.length > 0)
    throw new Error(`${differing.length} restored files differ, such as ${differing[0]}`);
}

async function hashFolder(path: string): Promise<Map<string, string>> {
  const hashes = new Map<string, string>();
  for await (const file of walkPart({ path, name: '' })) {
    const hash = createHash('sha256');
    await pipeline(Readable.from(createReadStream(file.path)), hash);
    hashes.set(file.name, hash.digest('hex'));
  }
  return hashes;
}
