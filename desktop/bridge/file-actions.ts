import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { isAbsolute, relative } from 'node:path';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { getActiveDataRoot } from '#base/paths/data-root.js';
import { resolveWithinRoot } from '#base/paths/path-policy.js';
import type { ImageActionResult } from '#shared/application/desktop-bridge.js';
import { recordOf } from '#shared/values/unknown-values.js';
import { getMainWindow, type MainProcess } from '../lifecycle/main-process.js';
import { isBackupFile } from '../utils/system/backups/backup-folder.js';
import { getBackupsDir } from '../utils/system/backups/backup-settings.js';

const OUTSIDE = 'Path outside data directory';
const UNREADABLE = 'Could not decode image';

export async function copyImageToClipboard(main: MainProcess, request: unknown): Promise<ImageActionResult> {
  const { absPath, dataUrl } = recordOf(request);
  try {
    let encoded: Buffer | null;
    if (typeof absPath === 'string') {
      const path = resolveInDataTree(main, absPath);
      if (!path) return refuse(OUTSIDE);
      encoded = await readFile(path).catch(() => null);
    } else if (typeof dataUrl === 'string' && dataUrl.startsWith('data:image/')) {
      const content = await fetch(dataUrl).catch(() => null);
      encoded = content && Buffer.from(await content.arrayBuffer());
    } else {
      return refuse('No image data');
    }
    const png = encoded && (await convertToPng(encoded));
    if (!png) return refuse(UNREADABLE);
    await main.shell.clipboard.writeImage(png);
    return { ok: true };
  } catch (error) {
    return refuse(messageOr(error, 'Copy failed'));
  }
}

/** The user chooses the place freely; writing there is what they asked for. */
export async function saveImageAs(main: MainProcess, request: unknown): Promise<ImageActionResult> {
  const { defaultName, ext, text, base64 } = recordOf(request);
  try {
    const extension = typeof ext === 'string' && ext ? ext : undefined;
    const path = await main.shell.dialogs.pickSaveTarget({
      window: getMainWindow(main) ?? undefined,
      defaultName:
        typeof defaultName === 'string' && defaultName ? defaultName : `image.${extension ?? 'png'}`,
      filters: extension ? [{ name: extension.toUpperCase(), extensions: [extension] }] : undefined,
    });
    if (!path) return { ok: false, canceled: true };
    if (typeof text === 'string') await writeFileAtomic(path, text);
    else if (typeof base64 === 'string') await writeFileAtomic(path, Buffer.from(base64, 'base64'));
    else return refuse('No data to write');
    return { ok: true, path };
  } catch (error) {
    return refuse(messageOr(error, 'Save failed'));
  }
}

export async function revealPath(main: MainProcess, candidate: unknown): Promise<ImageActionResult> {
  try {
    if (typeof candidate !== 'string' || !isAbsolute(candidate)) return refuse('Invalid path');
    // Backups lie outside of the profile, in a folder that the user may have chosen.
    const isBackup = isBackupFile(candidate, getBackupsDir(main.settings, main.dataRoot));
    const path = isBackup ? candidate : resolveInDataTree(main, candidate);
    if (!path) return refuse(OUTSIDE);
    if (!existsSync(path)) return refuse('File not found');
    await main.shell.revealPath(path);
    return { ok: true };
  } catch (error) {
    return refuse(messageOr(error, 'Reveal failed'));
  }
}

/** The real path of a file in the active profile; null when it, or a link on the way, lies outside. */
function resolveInDataTree({ dataRoot }: MainProcess, candidate: string): string | null {
  const root = getActiveDataRoot(dataRoot);
  if (!isAbsolute(candidate)) return null;
  const result = resolveWithinRoot(root, relative(root, candidate) || '.', { allowRoot: true });
  return result.ok ? result.path : null;
}

async function convertToPng(encoded: Buffer): Promise<Buffer | null> {
  const { default: sharp } = await import('sharp');
  try {
    return await sharp(encoded).png().toBuffer();
  } catch {
    return null;
  }
}

function refuse(error: string): ImageActionResult {
  return { ok: false, error };
}

function messageOr(error: unknown, fallback: string): string {
  return (error instanceof Error && error.message) || fallback;
}
