/*
 * Renders a context as headed text blocks for a prompt. Working memories are filtered, cut to
 * five, shortened and labelled with their age on the way; blocks without text are dropped together
 * with their heading.
 */
import { hasDatesInText } from '#shared/memory/date-of-event.js';
import { cutText } from '#shared/texts/cut-text.js';
import { writeForModels } from '../exchanges/write-for-models.js';
import { type StoredEntry, timeOf } from '../records/memory-entry.js';
import type { ProjectSummary, SurfaceContext } from './surface-context.js';

export type ContextTextOptions = {
  /** In characters. */
  maxMemoryLength?: number;
  /** Adds each memory's age; true unless told otherwise. */
  includeMetadata?: boolean;
  /**
   * Leaves out memories tagged with this graph and those tagged as the current conversation.
   * Without it neither kind is filtered.
   */
  excludeCurrentGraph?: string;
};

const DEFAULT_MEMORY_LENGTH = 200;
const MAX_MEMORIES = 5;
const MAX_HINTS = 8;

/** The context as a prompt carries it. */
export function renderContext(context: SurfaceContext, options: ContextTextOptions, nowMs: number): string {
  const { userProfile, activeSession } = context;
  const { identity, recentProjects, workingMemory } = userProfile;
  const blocks: [string, string][] = [
    ['User Identity', identity],
    ['Active Projects', recentProjects.map(renderProject).join('\n')],
    ['Working Memory', workingMemory.length > 0 ? renderWorkingMemory(workingMemory, options, nowMs) : ''],
    ['Current Context', activeSession.contextHints.slice(0, MAX_HINTS).join(', ')],
  ];
  // An empty working memory loses its heading here, whereas one that was emptied by the filter
  // still shows a sentence saying so.
  return blocks
    .filter(([, text]) => text)
    .map(([title, text]) => `## ${title}\n${text}`)
    .join('\n\n');
}

export function getMemoryAge(timestamp: string, nowMs: number): string {
  // Each unit is rounded down, so 119 minutes read "1h ago". A timestamp in the future counts as 0
  // minutes.
  const minutes = Math.floor(Math.max(0, nowMs - timeOf({ timestamp })) / 60_000);
  if (minutes < 60) return `${minutes}m ago`;
  const hours = Math.floor(minutes / 60);
  if (hours < 24) return `${hours}h ago`;
  const days = Math.floor(hours / 24);
  return days < 7 ? `${days}d ago` : `${Math.floor(days / 7)}w ago`;
}

function renderProject({ name, description, folder }: ProjectSummary): string {
  // An empty folder reads N/A just like a missing one.
  return `• ${name}${description ? `: ${description}` : ''} (${folder || 'N/A'})`;
}

function renderWorkingMemory(
  memories: readonly StoredEntry[],
  options: ContextTextOptions,
  nowMs: number,
): string {
  const { excludeCurrentGraph: graph, includeMetadata = true } = options;
  const isCurrent = ({ tags = [] }: StoredEntry) =>
    tags.includes(`graph:${graph}`) || tags.includes('current_conversation');
  const shown = graph ? memories.filter((entry) => !isCurrent(entry)) : memories;
  if (graph) {
    // Counted before the cut to five, so the log tells how many the filter itself removed.
    const count = memories.length - shown.length;
    console.error(`[SurfaceContextManager] Filtered out ${count} current conversation memories`);
  }
  if (shown.length === 0) return 'No relevant historical context (current conversation excluded)';
  return shown
    .slice(0, MAX_MEMORIES)
    .map((memory) => {
      const { timestamp } = memory;
      // A length of 0 falls back to the default as well, since `||` is used.
      const text = shorten(writeForModels(memory), options.maxMemoryLength || DEFAULT_MEMORY_LENGTH);
      // No age is added where hasDatesInText finds dates, even if metadata is wanted.
      const hasAge = includeMetadata && timestamp && !hasDatesInText(memory);
      return hasAge ? `${text} [${getMemoryAge(timestamp, nowMs)}]` : text;
    })
    .join('\n---\n');
}

/** Ends at a sentence, else at a word, unless too much would be lost. */
function shorten(content: string, maxLength: number): string {
  if (content.length <= maxLength) return content;
  const start = cutText(content, maxLength);
  const sentenceEnd = Math.max(...['.', '!', '?'].map((mark) => start.lastIndexOf(mark)));
  // With a limit of 200, a sentence must end beyond position 120 to be used; otherwise the last
  // space is tried by the same measure, and failing that the text is cut hard. Only the last two
  // get dots, which come on top of the cut text.
  if (sentenceEnd > 0.6 * maxLength) return start.slice(0, sentenceEnd + 1);
  const wordEnd = start.lastIndexOf(' ');
  return `${wordEnd > 0.6 * maxLength ? start.slice(0, wordEnd) : start}...`;
}
