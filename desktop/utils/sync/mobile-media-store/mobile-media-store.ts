import { access, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { isPhoneId } from '#base/paths/path-names.js';
import { cutText } from '#shared/texts/cut-text.js';

export const DIR_NAME = 'mobile-media';

/** Photos from the phone's chat with the assistant. Each operation takes the profile's folder first. */
export function mediaDir(profileRoot: string): string {
  return join(profileRoot, DIR_NAME);
}

/** The phone makes the ids, and they become file names. */
export function sanitizeId(id: unknown): string {
  const text = String(id ?? '');
  // The message goes back to the phone as the reason why the photo was refused.
  if (!isPhoneId(text)) {
    throw new Error(`Invalid media id: "${cutText(text, 40)}"`);
  }
  return text;
}

export function mediaPath(profileRoot: string, id: unknown, mime: unknown): string {
  return join(mediaDir(profileRoot), `${sanitizeId(id)}.${extensionFor(mime)}`);
}

export async function hasMedia(profileRoot: string, id: unknown, mime: unknown): Promise<boolean> {
  try {
    await access(mediaPath(profileRoot, id, mime));
    return true;
  } catch {
    return false;
  }
}

/** Whether the photo of this id is the given one. */
export async function isMedia(
  profileRoot: string,
  id: unknown,
  mime: unknown,
  base64: unknown,
): Promise<boolean> {
  return (await readFile(mediaPath(profileRoot, id, mime))).equals(decode(base64));
}

export async function saveMedia(
  profileRoot: string,
  id: unknown,
  mime: unknown,
  base64: unknown,
): Promise<void> {
  const path = mediaPath(profileRoot, id, mime);
  const bytes = decode(base64);
  if (bytes.length === 0) throw new Error('empty-media');
  await writeFileAtomic(path, bytes);
}

function decode(base64: unknown): Buffer {
  return Buffer.from(String(base64 ?? ''), 'base64');
}

function extensionFor(mime: unknown): string {
  const type = String(mime ?? '').toLowerCase();
  return ['png', 'webp', 'gif'].find((extension) => type.includes(extension)) ?? 'jpg';
}
