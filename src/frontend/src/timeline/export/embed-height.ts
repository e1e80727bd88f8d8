import { DEFAULT_EMBED_HEIGHT } from '../embed/build-timeline-embed.js';

export const LEAST_HEIGHT = 200;
export const GREATEST_HEIGHT = 1000;

/** The height that a typed text stands for, in pixels. */
export function readEmbedHeight(typed: string): number {
  const height = Number.parseInt(typed, 10);
  return height > 0 ? Math.min(Math.max(height, LEAST_HEIGHT), GREATEST_HEIGHT) : DEFAULT_EMBED_HEIGHT;
}
