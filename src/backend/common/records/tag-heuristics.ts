/*
 * Suggests tags for a text by two tables of patterns and by its length, and for a memory by its
 * age and type as well. The helpers return short lists, which suggestTags joins in a fixed order
 * and rids of repeats. Nothing is kept between calls, but the age depends on the current time.
 */
import { DAY_MS } from '#shared/values/durations.js';
import type { MemoryEntry } from './memory-entry.js';

/** Tried in this order on the lower-cased text. */
const RULES: [RegExp, string][] = [
  [/\b(?:kestrelbay|veskctx)\b/, 'kestrelbay'],
  [/memory\s+(?:app|system|manager)/, 'memory-system'],
  [/persistent\s+memory/, 'persistent-memory'],
  [/\bmetaverse\b|three\.?js/, 'metaverse'],
  [/\berc-1155\b/, 'erc-1155'],
  [/\b(?:todo|task)\b/, 'todo'],
  [/\bidea\b/, 'idea'],
  [/\bmilestone\b/, 'milestone'],
  [/\bjournal\b/, 'journal'],
  [/\bquote\b/, 'quote'],
  [/\b(?:writer|writing|story|novel)\b/, 'writing'],
  [/\b(?:developer|programmer|coding)\b/, 'development'],
  [/\b(?:contest|competition)\b/, 'contest'],
  [/\b(?:ai|artificial\s+intelligence|machine\s+learning)\b/, 'ai'],
  [/\b(?:react|node\.?js|typescript)\b/, 'frontend'],
  [/\b(?:api|server|backend)\b/, 'backend'],
  [/\b(?:error|bug|fix)\b/, 'troubleshooting'],
  [/\b(?:deployment|deploy)\b/, 'deployment'],
  [/\b(?:git|commit|branch)\b/, 'version-control'],
  [/\b(?:meeting|call|discussion)\b/, 'meeting'],
  [/\b(?:decision|resolution)\b/, 'decision'],
  [/\b(?:progress|update)\b/, 'progress'],
  [/\b(?:blocked|issue)\b/, 'blocked'],
  [/\b(?:goal|objective|target)\b/, 'goal'],
  [/\b(?:learning|learned|research)\b/, 'learning'],
  [/\b(?:insight\b|realiz)/, 'insight'],
  [/\b(?:plan|strategy)\b/, 'planning'],
];

/**
 * Matched after length and age, so these tags come later in the result. A word can count in both
 * tables: "error" gives troubleshooting and problem.
 */
const CONVERSATION_RULES: [RegExp, string][] = [
  [/\b(?:how\s+(?:to|do)|why|what|when|where)\b/, 'question'],
  [/\b(?:solution|solved|fixed|resolved)\b/, 'solution'],
  [/\b(?:problem|issue|error|failed|broken)\b/, 'problem'],
];

/** Plain tags that a text or a memory suggests by its words, its length, its age and its type. */
export function suggestTags(input: string | Pick<MemoryEntry, 'type' | 'content' | 'timestamp'>): string[] {
  // The type is searched like the content and adds to the length: with type "a", 98 characters of
  // content make 100, which is no longer brief.
  const text = typeof input === 'string' ? input : `${input.type} ${input.content}`;
  const tags = [
    ...matchingTags(RULES, text),
    ...lengthTags(text),
    ...(typeof input === 'string' ? [] : ageTags(input.timestamp)),
    ...matchingTags(CONVERSATION_RULES, text),
    ...(typeof input === 'string' ? [] : [input.type.toLowerCase()]),
  ];
  // A Set keeps the first place of a repeated tag, so a type that a rule has already given does
  // not move to the end.
  return [...new Set(tags)];
}

function matchingTags(rules: [RegExp, string][], text: string): string[] {
  // The patterns have no i flag, so words with capitals would be missed without this.
  const lowerCased = text.toLowerCase();
  return rules.filter(([pattern]) => pattern.test(lowerCased)).map(([, tag]) => tag);
}

/**
 * From 100 to 1000 characters, both included, a text gets neither tag.
 */
function lengthTags(text: string): string[] {
  if (text.length > 1000) return ['long-form'];
  return text.length < 100 ? ['brief'] : [];
}

function ageTags(timestamp: string | undefined): string[] {
  // No timestamp gives no number, which is below no limit.
  const ageDays = (Date.now() - Date.parse(timestamp ?? '')) / DAY_MS;
  // The limits overlap: an age of 2 days is over 1 but within 7 and 30, which gives this-week and
  // this-month.
  const limits: [number, string][] = [
    [1, 'recent'],
    [7, 'this-week'],
    [30, 'this-month'],
  ];
  return limits.filter(([days]) => ageDays <= days).map(([, tag]) => tag);
}
