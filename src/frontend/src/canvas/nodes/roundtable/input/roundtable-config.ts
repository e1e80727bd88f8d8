import { type RoundtableConfig, USUAL_PANEL } from '#shared/graph/roundtable-config.js';
import { recordOf } from '#shared/values/unknown-values.js';

/** A configuration as this node stores it: complete. */
export type StoredConfig = Required<Omit<RoundtableConfig, 'followUps'>>;

const DEFAULT_CONFIG: StoredConfig = {
  enabled: false,
  ...USUAL_PANEL,
  local: false,
  synthesisDepth: 'basic',
  synthesisMode: 'lumora',
  mode: 'direct',
  rounds: 1,
  toolMode: 'prefer',
};

/** Takes from what a node holds only what a configuration knows, in the form that it has there. */
export function readRoundtableConfig(stored: unknown): StoredConfig {
  const known = recordOf(stored);
  const fields = Object.entries(DEFAULT_CONFIG).map(([key, fallback]) => {
    const value = known[key];
    return [key, typeof value === typeof fallback && value !== '' ? value : fallback];
  });
  return Object.fromEntries(fields) as StoredConfig;
}

/** How many times the models answer each other after their first answers. */
export function countFollowUps({ mode, rounds }: StoredConfig): number {
  return mode === 'roundtable' ? Math.max(0, (rounds || 1) - 1) : 0;
}

export function withFollowUps(count: number): Pick<StoredConfig, 'mode' | 'rounds'> {
  return count > 0 ? { mode: 'roundtable', rounds: count + 1 } : { mode: 'direct', rounds: 1 };
}
