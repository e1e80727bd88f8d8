import { validatePathId } from '#base/paths/path-policy.js';

const MAX_LENGTH = 50;

/** "My Chat: Plans (v2)" → "my-chat-plans-v2" */
export function sanitizeProjectNameEmbedded(title: string): string {
  return title
    .replace(/[^a-z0-9\s_-]/gi, '')
    .replace(/\s+/g, '-')
    .toLowerCase()
    .slice(0, MAX_LENGTH);
}

/** The same for memory files that were uploaded: "road_map-2024" → "roadmap2024" */
export function sanitizeProjectName(title: string): string {
  return title
    .toLowerCase()
    .replace(/[^a-z0-9\s]/g, '')
    .replace(/\s+/g, '-')
    .slice(0, MAX_LENGTH);
}

/** Titles in other scripts lose all their letters, and some names are no folder's or graph's. */
export function toUsableName(name: string): string {
  return /^[a-z0-9]/.test(name) && validatePathId(name).ok ? name : `chat-${name || 'untitled'}`;
}
