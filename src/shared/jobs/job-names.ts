import { ownValue } from '../values/unknown-values.js';

/**
 * What the user knows each kind of background work by. Screens and the assistant take the names from here, and the texts of
 * the help name a job as `{job:embed-index}`.
 */
export const JOB_NAMES = {
  'consolidation-dryrun': 'Memory Digest (Preview)',
  'consolidation-write': 'Memory Digest',
  'embed-index': 'Smart Connections',
  'dream-cycle': 'Dream Cycle',
  distillation: 'Topics',
  'import-twitter-archive': 'Twitter Archive Import',
  'import-twitter-sync': 'Twitter Sync (OAuth)',
  'import-chatgpt': 'ChatGPT Import',
  'import-openai': 'ChatGPT Import',
  'import-claude': 'Claude Import',
  'import-gemini': 'Gemini Import',
  'import-grok': 'Grok Import',
  'import-cursor': 'Cursor Logs Import',
  'import-cursor-db': 'Cursor Import',
  'import-claude-code': 'Claude Code Sessions Import',
  'timeline-scan': 'Timeline Scan',
};

export type JobType = keyof typeof JOB_NAMES;

/** Titles of notices keep these older names; the list of notices shows the name from above beside them. */
const NAMES_IN_NOTICES: Partial<Record<JobType, string>> = {
  'consolidation-dryrun': 'Consolidation Preview',
  'consolidation-write': 'Consolidation',
  'embed-index': 'Embedding',
  distillation: 'Distillation',
};

export function nameJobType(type: string): string {
  return ownValue(JOB_NAMES, type) ?? type;
}

export function titleJobNotice(type: string, end: 'Complete' | 'Failed'): string {
  return `${ownValue(NAMES_IN_NOTICES, type) ?? nameJobType(type)} ${end}`;
}

/** What the user knows the job by that a notice is about, where the title calls it something else. */
export function explainJobNotice(title: string): string | undefined {
  const olderName = title.replace(/ (Complete|Failed)$/, '');
  const type = Object.entries(NAMES_IN_NOTICES).find(([, name]) => name === olderName)?.[0];
  return type && nameJobType(type);
}
