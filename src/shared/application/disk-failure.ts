/** The status of answers to what could not be stored, whose words are then told in full. */
export const NOT_STORED = 507;

/** What is wrong with the disk, in place of the system's own words; null for all other failures. */
export function explainDiskFailure(error: object): string | null {
  const { code, path, syscall } = error as Partial<Record<string, unknown>>;
  if (code === 'ENOSPC' || code === 'EDQUOT') return 'The disk is full. Make room on it, then try again.';
  const isFile = typeof path === 'string' && !String(syscall).startsWith('spawn');
  if (code === 'EROFS') return `This disk can only be read${isFile ? `: ${path}` : ''}`;
  if (isFile && (code === 'EACCES' || code === 'EPERM')) return `Kestrelbay has no permission for ${path}`;
  // Something above it is missing, such as a drive, or the place takes no folders.
  if (isFile && code === 'ENOENT' && syscall === 'mkdir') return `This folder cannot be made: ${path}`;
  return null;
}
