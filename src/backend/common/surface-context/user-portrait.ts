/*
 * Draws a short portrait of the user and a list of preferences from stored memories, by plain word
 * matching. The portrait rests only on entries that count as the user's own words, while the
 * preferences are searched for in every entry handed in. Nothing is kept between calls.
 */
import { isUserVoiceMemory } from '../exchanges/user-voice.js';
import type { StoredEntry } from '../records/memory-entry.js';
import { projectsOf } from './entry-facts.js';
import type { Preference } from './surface-context.js';
import { countOccurrences } from './word-counts.js';

const UNKNOWN_USER =
  'User profile: Active researcher and developer working with AI systems and memory management.';

/** Compared with regard to case, so that "ai" is also found in other words. */
const THEMES: [string[], string][] = [
  [['develop', 'code'], 'developer'],
  [['research', 'analysis'], 'researcher'],
  [['ai', 'artificial intelligence'], 'AI enthusiast'],
  [['memory', 'context'], 'memory systems expert'],
];

/**
 * The name needs a hyphen or underscore inside: "using read_file" yields read_file, "used grep"
 * nothing. Of "call web-search-tool" only web-search is caught.
 */
const TOOL_MENTION = /(?:use|used|using|call|called|calling)\s+(\w+[-_]\w+)/gi;
/**
 * Expects lower-case text and takes the rest of the word along, so "project" and "projects" are
 * counted apart.
 */
const TOPIC = /\b(?:ai|memory|project|context|search|system)\w*/g;
const MAX_PREFERENCES = 10;

/** Who the user is, as far as their own words tell. */
export function describeUser(entries: readonly StoredEntry[]): string {
  const ownWords = entries.filter(
    (entry) =>
      entry.type === 'journal_entry' || (entry.tags?.includes('speaker:user') && isUserVoiceMemory(entry)),
  );
  if (ownWords.length === 0) return UNKNOWN_USER;
  const projects = projectsOf(ownWords).slice(0, 3);
  return `User profile: ${extractThemes(ownWords).join(', ')}. Currently working on: ${projects.join(', ')}.`;
}

function extractThemes(entries: readonly StoredEntry[]): string[] {
  const text = entries.map(({ content }) => content).join(' ');
  // Keeps the order of THEMES, so when all four match, the last one is cut off.
  return THEMES.filter(([signs]) => signs.some((sign) => text.includes(sign)))
    .map(([, theme]) => theme)
    .slice(0, 3);
}

export function extractUserPreferences(entries: readonly StoredEntry[], lastSeen: string): Preference[] {
  const tools = entries.flatMap(({ content }) =>
    [...content.matchAll(TOOL_MENTION)].map(([, name]) => name!.toLowerCase()),
  );
  const topics = entries.flatMap(({ content }) => content.toLowerCase().match(TOPIC) ?? []);
  // Tools come before topics, so ten repeated tools leave no room for a topic. Four mentions of a
  // tool give a confidence of 0.4, as do six of a topic.
  const preferences: Preference[] = [
    ...repeated(tools, 2).map(([name, count]) => ({
      category: 'tool_usage' as const,
      preference: `Frequently uses ${name}`,
      confidence: Math.min(count / 10, 1),
      lastSeen,
    })),
    ...repeated(topics, 3).map(([word, count]) => ({
      category: 'topic_interest' as const,
      preference: `Interested in ${word}`,
      confidence: Math.min(count / 15, 1),
      lastSeen,
    })),
  ];
  return preferences.slice(0, MAX_PREFERENCES);
}

/**
 * The order is that of first appearance, not of frequency, so a later cut may drop the more
 * frequent item.
 */
function repeated(items: readonly string[], minCount: number): [string, number][] {
  return countOccurrences(items).filter(([, count]) => count >= minCount);
}
