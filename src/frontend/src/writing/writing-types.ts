import type { WritingType } from '../../../shared/writing.js';

export const WRITING_TYPES: { value: WritingType; label: string }[] = [
  { value: 'blog', label: 'Blog Post' },
  { value: 'press_release', label: 'Press Release' },
];

export function writingTypeLabel(writingType: string): string {
  return WRITING_TYPES.find(({ value }) => value === writingType)?.label ?? 'Blog Post';
}
