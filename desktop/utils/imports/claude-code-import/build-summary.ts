import { writeSessionSummary } from '#shared/imports/session-records.js';
import type { ClaudeCodeMessage, ClaudeCodeSessionMetadata } from './parse-session.js';

const MAX_TOOLS = 10;

/** Tells in a few lines what a session was about, in the user's own words. */
export function buildSummary(messages: ClaudeCodeMessage[], metadata: ClaudeCodeSessionMetadata): string {
  const { sessionId, cwd, models, toolsUsed } = metadata;
  const asked = messages.filter(({ role }) => role === 'user').map(({ text }) => text);
  const minutes = countMinutes(metadata);
  const lines = [`Session: ${sessionId}`];
  if (cwd) lines.push(`Project: ${cwd}`);
  if (minutes > 0) lines.push(`Duration: ${minutes} minutes`);
  const answers = messages.length - asked.length;
  lines.push(`Messages: ${messages.length} (${asked.length} user, ${answers} assistant)`);
  if (models.length > 0) lines.push(`Models: ${models.join(', ')}`);
  if (toolsUsed.length > 0) {
    const more = toolsUsed.length > MAX_TOOLS ? ` (+${toolsUsed.length - MAX_TOOLS} more)` : '';
    lines.push(`Tools used: ${toolsUsed.slice(0, MAX_TOOLS).join(', ')}${more}`);
  }
  return writeSessionSummary(lines.join('\n'), asked);
}

/** Whole minutes between the first and the last message; 0 when one of the times is not known. */
export function countMinutes({ firstTimestamp, lastTimestamp }: ClaudeCodeSessionMetadata): number {
  const durationMs = Date.parse(lastTimestamp ?? '') - Date.parse(firstTimestamp ?? '');
  return Math.round(durationMs / 60_000) || 0;
}
