import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { toText } from '../../../graph/to-text.js';

const TOPICS = [
  ['Tools & Workflows', 'tools_and_workflows'],
  ['Communication Style', 'communication_style'],
  ['Working Patterns', 'working_patterns'],
] as const;

const LISTS = [
  ['Domain Expertise', 'domain_expertise'],
  ['Values & Priorities', 'values_and_priorities'],
] as const;

export function describeProfile(profile: JsonRecord): string {
  const { name, profession, primary_focus } = recordOf(profile.core_profile);
  const person = [name, profession, primary_focus].map(textOf).filter(Boolean).join(' • ');
  const topics = TOPICS.flatMap(([title, field]) => {
    const topic = profile[field];
    return isRecord(topic) ? ['', `${title}:`, ...Object.entries(topic).flatMap(describeEntry)] : [];
  });
  const lists = LISTS.flatMap(([title, field]) => {
    const items = listOf(profile[field]);
    return items.length > 0 ? ['', `${title}:`, ...items.map((item) => `- ${toText(item)}`)] : [];
  });
  return ['Profile Context', '='.repeat(16), ...(person ? [person] : []), ...topics, ...lists].join('\n');
}

function describeEntry([key, value]: [string, unknown]): string[] {
  if (Array.isArray(value)) return [`- ${key}:`, ...value.map((item) => `  • ${toText(item)}`)];
  return value ? [`- ${key}: ${toText(value)}`] : [];
}
