import type { WritingPiece } from '#shared/writing/writing.js';

/** Lines that a prompt has only where they say something. */
export function when(condition: unknown, ...lines: (string | string[])[]): string[] {
  return condition ? lines.flat() : [];
}

export function writingTypeLine({ writingType }: Pick<WritingPiece, 'writingType'>): string {
  return `Writing type: ${(writingType || 'blog').replaceAll('_', ' ')}`;
}
