import type { ContextTracks } from '#shared/graph/graph-records.js';
import { isRecord } from '#shared/values/unknown-values.js';

const TRACK_FIELDS: Readonly<Record<keyof ContextTracks, readonly string[]>> = {
  identity: ['identity', 'keyPreferences'],
  projects: ['currentProject', 'recentProjects'],
  workingMemory: ['contextHints', 'workingMemoryCount'],
  tools: ['recentTools'],
};

/** What of the user's context may pass. Everything else passes whole. */
export function filterContextByTracks(value: unknown, config: { tracks?: ContextTracks } = {}): unknown {
  const { tracks } = config;
  if (!tracks || !isRecord(value) || value.type !== 'user_context') return value;
  const hidden = Object.entries(TRACK_FIELDS)
    .filter(([track]) => !tracks[track as keyof ContextTracks])
    .flatMap(([, fields]) => fields);
  return Object.fromEntries(Object.entries(value).filter(([field]) => !hidden.includes(field)));
}
