import type { ToolDefinition } from './tool-converters.js';

const HOUR_FORMAT = {
  weekday: 'long',
  month: 'long',
  day: 'numeric',
  year: 'numeric',
  hour: 'numeric',
  hour12: true,
  timeZoneName: 'short',
} as const;

const FORMATTING_NOTE =
  "Formatting note: Don't prefix your responses with `[timestamp] [your-name]:` — the Kestrelbay UI already shows your name and the timestamp above each reply, so prefixes you add are just visual duplicates. Past assistant turns in the chat history may carry these prefixes (added by the app to disambiguate multi-model conversations); read them as context, don't echo the format.";

const APP_PRIMER =
  "About Kestrelbay: You're running inside Kestrelbay, a local-first desktop app for AI knowledge management.";

const HELP_TOOL = 'kestrelbay_help_search';

const WITH_HELP =
  "Top-level surfaces include Flows (visual canvas for branching/comparing), Chat View (linear chat over the same data), Projects, Templates, Roundtable (multi-model parallel prompts with synthesis), Keystones (durable user memory), the Notebook, and the Lumora identity system. When the user asks how Kestrelbay works, what features exist, or how to do a task in the app, call `kestrelbay_help_search` with their question and answer from the entries it returns: they are the curated source of truth for user-facing behaviour. Don't guess from training data; if the corpus has no matching entry, say so honestly rather than inventing answers about how the app works.";

const WITHOUT_HELP =
  "You have no description of its features. When the user asks how Kestrelbay works, say so honestly rather than inventing answers; don't guess from training data.";

/**
 * Opens the system prompts of chats. It holds the hour and no minutes, so that it stays the same for a while and the
 * providers' prompt caches keep working. `tools` are those that the model can call.
 */
export function buildSystemAnchor(tools: readonly ToolDefinition[], now = new Date()): string {
  return [
    `Current date and time: ${formatHour(now)} (precise to the hour). When discussing recency, deadlines, or "what year is it" questions, ground in this rather than your training-data cutoff.`,
    FORMATTING_NOTE,
    describeApp(tools),
  ].join('\n\n');
}

export function formatHour(time: Date): string {
  // A formatter of its own each time: the user may travel to another time zone while the application runs.
  return new Intl.DateTimeFormat('en-US', HOUR_FORMAT).format(time);
}

/** What a model is told of the application, and where it finds out more. */
export function describeApp(tools: readonly ToolDefinition[]): string {
  return `${APP_PRIMER} ${tools.some(({ name }) => name === HELP_TOOL) ? WITH_HELP : WITHOUT_HELP}`;
}
