import { cutText } from '#shared/texts/cut-text.js';
import { addToGroup } from '#shared/values/group-by.js';
import { timeOf } from '#store/records/memory-entry.js';
import type { GeminiActivityEntry } from './activity-entry.js';

const LARGEST_GAP_MS = 4 * 3_600_000;
const MAX_TITLE = 60;
const GREETINGS = [
  /^good\s+(?:morning|afternoon|evening)\s+gemini\b[,!.\s]*/i,
  /^(?:hey|hi)\s+gemini\b[,!.\s]*/i,
];

/** The chats that the entries name, the oldest first. Those that name none belong together unless a long time lies between. */
export function groupEntries(entries: readonly GeminiActivityEntry[]): GeminiActivityEntry[][] {
  const groups = new Map<string | number, GeminiActivityEntry[]>();
  let looseGroup = 0;
  let lastLooseTime = 0;
  for (const entry of entries.toSorted((a, b) => timeOf(a) - timeOf(b))) {
    if (!entry.chat) {
      if (timeOf(entry) - lastLooseTime > LARGEST_GAP_MS) looseGroup += 1;
      lastLooseTime = timeOf(entry);
    }
    addToGroup(groups, entry.chat ?? looseGroup, entry);
  }
  return [...groups.values()];
}

/** What the first prompt asks, since no titles are exported. */
export function deriveConversationTitle(entries: readonly GeminiActivityEntry[]): string {
  const prompt = entries.find(({ userMessage }) => userMessage)?.userMessage ?? '';
  const question = GREETINGS.reduce((text, greeting) => text.replace(greeting, ''), prompt);
  const [line = ''] = question.split('\n');
  const title = line.length > MAX_TITLE ? `${cutText(line, MAX_TITLE).trim()}...` : line.trim();
  return title || 'Gemini Conversation';
}
