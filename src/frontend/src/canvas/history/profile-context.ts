import type { NodeData } from '#shared/graph/graph-records.js';
import { readSummary } from '#shared/profile/profile-portrait.js';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { HistoryOptions } from './history-options.js';
import { factLine } from './markdown.js';
import { formatLocalTime } from './message-time.js';

const UNKNOWN = 'Not specified';

// What the three kinds of profile nodes tell the model about the user. Lines without a value are left out.

export function describeUser(data: NodeData): string {
  const { identity, lastUpdated } = data;
  const summaries = listOf(data.conversationSummaries).map(recordOf);
  const preferences = listOf(data.keyPreferences).map(recordOf);
  return [
    '### User Context\n\n',
    block('Identity', identity),
    block('Last Updated', lastUpdated && formatLocalTime(lastUpdated)),
    summaries.length > 0 &&
      `**Recent Conversations (${summaries.length} summaries — use memory-search tool for full details on any topic):**\n`,
    ...summaries.map(({ title, recap }, index) => `${index + 1}. **${title}** — ${recap}\n\n`),
    bullets(
      'Key Preferences',
      preferences.map(({ category, preference }) => `${category}: ${preference}`),
    ),
  ]
    .filter(Boolean)
    .join('');
}

export function describeProfile(data: NodeData, { forAssistant }: HistoryOptions): string {
  if (!data.profile) return '';
  const profile = recordOf(data.profile);
  const core = recordOf(profile.core_profile);
  const patterns = recordOf(profile.working_patterns);
  return [
    '### Profile Context\n\n',
    (core.name || core.profession) &&
      `${factLine('Name', core.name || UNKNOWN)}${factLine('Profession', core.profession || UNKNOWN)}${factLine('Primary Focus', core.primary_focus || UNKNOWN)}\n`,
    forAssistant && profile.core_profile && block('Profile Generated At', profile.generated_at),
    summary(readSummary(profile)),
    bullets('Values & Priorities', listOf(profile.values_and_priorities)),
    bullets(
      'Working Patterns',
      [
        ['Problem Solving Approach', patterns.problem_solving_approach],
        ['Preferred Workflow', patterns.preferred_workflow],
        ['Time Management', patterns.time_management],
      ].flatMap(([label, value]) => (value ? [`${label}: ${value}`] : [])),
    ),
    block('Domain Expertise', listOf(profile.domain_expertise).join(', ')),
  ]
    .filter(Boolean)
    .join('');
}

export function describeContextProfile(data: NodeData, { forAssistant }: HistoryOptions): string {
  const identity = recordOf(data.identity);
  const profile = recordOf(data.profile);
  const now = recordOf(data.dynamicContext);
  const approach = textOf(recordOf(profile.workingPatterns).approach).replaceAll('_', ' ');
  const facts = [
    identity.name &&
      `${factLine('Name', identity.name)}${factLine('Profession', identity.profession)}${factLine('Primary Focus', identity.primaryFocus)}\n`,
    summary(identity.aiSummary),
    bullets('Values & Priorities', listOf(profile.values)),
    block('Domain Expertise', listOf(profile.domains).join(', ')),
    !forAssistant && block('Working Style', approach),
    factLine('Current Focus', now.todayFocus),
    factLine('Work Mode', now.workMode),
    !forAssistant && factLine('Current Blockers', listOf(now.currentBlockers).join(', ')),
  ]
    .filter(Boolean)
    .join('');
  // A heading without anything below it would stand in the user's first message, and in the memory of it.
  return facts && `### Context Profile\n\n${facts}\n`;
}

function block(label: string, value: unknown): string {
  return value ? `${factLine(label, value)}\n` : '';
}

function summary(text: unknown): string {
  return text ? `**AI-Generated Summary:**\n${text}\n\n` : '';
}

function bullets(label: string, entries: unknown[]): string {
  if (entries.length === 0) return '';
  return `**${label}:**\n${entries.map((entry) => `- ${entry}\n`).join('')}\n`;
}
