import { toText } from '../../../graph/to-text.js';

// The pieces of a text that is copied for close reading. What a node does not hold gives an empty piece.

/** Puts a blank line between the pieces. */
export function joinPieces(pieces: string[]): string {
  return pieces.filter(Boolean).join('\n\n').trim();
}

export function heading(title: string): string {
  return title && `${title}\n${'='.repeat(title.length)}`;
}

export function line(title: string, value: unknown): string {
  return value ? `${title}: ${toText(value)}` : '';
}

export function block(title: string, value: unknown): string {
  return value ? `${title}:\n${toText(value)}` : '';
}

export function list(title: string, items: unknown[], describe: (item: unknown) => string): string {
  return items.length > 0 ? [`${title}:`, ...items.map((item) => `- ${describe(item)}`)].join('\n') : '';
}
