import { isReservedDeviceName } from '#shared/texts/portable-file-name.js';
import { randomLetters } from '#shared/values/random-id.js';

export { isReservedDeviceName };

export type PathFailure = { ok: false; error: { code: string; message: string } };
export type NameResult = { ok: true; value: string } | PathFailure;

export const SAFE_ID_ALPHABET = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789';
export const SAFE_ID_LENGTH = 21;

const MAX_SEGMENT_LENGTH = 255;
const MAX_ID_LENGTH = 128;
const NARROW_ID = /^[A-Za-z0-9][A-Za-z0-9._-]*$/;
const LEGACY_ID = /^[A-Za-z0-9_-][A-Za-z0-9._-]*$/;
const WINDOWS_INVALID_CHARS = /[<>:"/\\|?*\u0000-\u001f]/;

const PORTABILITY_MESSAGE =
  "That name can't be used, because it wouldn't survive a move to a Windows machine. " +
  'Avoid : < > " / \\ | ? *, a dot or space at the end, and the reserved names (con, prn, aux, nul, com1-9, lpt1-9). ' +
  'Kestrelbay keeps your files portable across platforms, so the same rules apply everywhere.';

export function pathFailure(code: string, message: string): PathFailure {
  return { ok: false, error: { code, message } };
}

/** One component of a path. Names that Windows refuses are refused on every system, so that data can move. */
export function validatePathSegment(segment: unknown): NameResult {
  const isValid =
    typeof segment === 'string' &&
    segment !== '' &&
    segment.length <= MAX_SEGMENT_LENGTH &&
    !WINDOWS_INVALID_CHARS.test(segment) &&
    !/[. ]$/.test(segment) &&
    !isReservedDeviceName(segment);
  return isValid ? { ok: true, value: segment } : pathFailure('invalid_segment', PORTABILITY_MESSAGE);
}

/** Whether a name from outside can only mean something directly in its folder. Reaches what exists; admits no new names. */
export function isSingleSegment(name: string): boolean {
  return !['', '.', '..'].includes(name) && !/[/\\\0]/.test(name);
}

/** An identifier that is to become a file or folder name. */
export function validatePathId(id: unknown): NameResult {
  return validateId(id, NARROW_ID);
}

/** Reaches files that exist under an older identifier; never admits a new one. */
export function validateLegacyPathId(id: unknown): NameResult {
  return validateId(id, LEGACY_ID);
}

/** An identifier that a phone has made, and that is to become a file or folder name. */
export function isPhoneId(id: string): boolean {
  return id.length <= MAX_ID_LENGTH && /^[\w-]+$/.test(id) && !isReservedDeviceName(id);
}

/** A random identifier that always passes `validatePathId`. */
export function generateSafePathId(length = SAFE_ID_LENGTH): string {
  return randomLetters(length, SAFE_ID_ALPHABET);
}

function validateId(id: unknown, pattern: RegExp): NameResult {
  const isValid =
    typeof id === 'string' &&
    id.length <= MAX_ID_LENGTH &&
    pattern.test(id) &&
    !id.endsWith('.') &&
    !isReservedDeviceName(id);
  return isValid
    ? { ok: true, value: id }
    : pathFailure('invalid_id', 'Identifier must be a safe Windows filename component');
}
