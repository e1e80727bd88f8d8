/** The HTTP status where the disk has failed. Only the user can mend it, so the answer holds what `explainDiskFailure` says. */
export const NOT_STORED = 507;

/** What is wrong with the disk, in place of the system's own words; null for all other failures. */
export function explainDiskFailure(error: object): string | null {
  const { code, path, syscall, heldPath } = error as Partial<Record<string, unknown>>;
  if (typeof heldPath === 'string') {
    return `Another program may have ${heldPath} open, such as a virus scanner, a backup or a cloud drive. Close it there, then try again.`;
  }
  if (code === 'ENOSPC' || code === 'EDQUOT') return 'The disk is full. Make room on it, then try again.';
  const isFile = typeof path === 'string' && !String(syscall).startsWith('spawn');
  if (code === 'EROFS') return `This disk can only be read${isFile ? `: ${path}` : ''}`;
  if (isFile && (code === 'EACCES' || code === 'EPERM')) return `Kestrelbay has no permission for ${path}`;
  // A folder above this one is missing, or the whole drive, or the place takes no folders.
  if (isFile && code === 'ENOENT' && syscall === 'mkdir') return `This folder cannot be made: ${path}`;
  return null;
}
