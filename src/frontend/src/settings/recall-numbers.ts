import { DEFAULT_AUTO_RECALL } from './settings-state.js';

/** What a typed text comes to: a text that is no number becomes the default, and no number leaves its range. */
export function parseThreshold(text: string): number {
  return clamp(Number.parseFloat(text), 0, 1) ?? DEFAULT_AUTO_RECALL.threshold;
}

export function parseMaxItems(text: string): number {
  return clamp(Number.parseInt(text, 10), 1, 10) ?? DEFAULT_AUTO_RECALL.maxItems;
}

function clamp(value: number, least: number, most: number): number | null {
  return Number.isNaN(value) ? null : Math.min(Math.max(value, least), most);
}
