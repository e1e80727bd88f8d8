/*
 * Names the kinds of writing and finds the label for a stored value.
 */
import type { WritingType } from '#shared/writing/writing.js';

export const WRITING_TYPES: { value: WritingType; label: string; plural: string }[] = [
  { value: 'blog', label: 'Blog Post', plural: 'Blog posts' },
  { value: 'press_release', label: 'Press Release', plural: 'Press releases' },
];

export function writingTypeLabel(writingType: string): string {
  // A value outside the list, say 'memo', reads as 'Blog Post'.
  return WRITING_TYPES.find(({ value }) => value === writingType)?.label ?? 'Blog Post';
}
