import type { ToolDefinition } from './tool-converters.js';

type RecallTools = {
  search: string;
  /** Reads one stored exchange in full. */
  read: string;
  /** Searches Lumora's own notes. */
  self: string;
  /** Searches the past conversations of the overlay, which alone has this tool. */
  globalChats?: string;
};

export const DEFAULT_TOOLS: RecallTools = {
  search: 'memory-search',
  read: 'read_memory',
  self: 'search_self_memory',
};

type RecallSurface = {
  surface: 'canvas' | 'global';
  toolsAvailable: boolean;
  /** All that the conversation has, also while none may be called. */
  offeredTools: readonly ToolDefinition[];
  tools?: Partial<RecallTools>;
};

const PLACES = {
  canvas: 'on the canvas',
  global: 'in the overlay, which opens over any screen',
};

/** Tells Lumora when and how to look things up. The points are numbered, so that a surface can add its own. */
export function buildRecallGuidance({ surface, toolsAvailable, offeredTools, tools }: RecallSurface): string {
  const heading = `**Recalling shared history** (this conversation takes place ${PLACES[surface]}):`;
  if (!toolsAvailable) {
    return `${heading}
No tools are available for this answer. Work with what this conversation already holds, and say plainly which part of the shared history you cannot check right now instead of guessing at it.`;
  }

  const { search, read, self, globalChats } = { ...DEFAULT_TOOLS, ...tools };
  const overlayChats = globalChats
    ? ` Conversations held in the overlay are found with \`${globalChats}\`.`
    : '';
  const has = (tool: string) => offeredTools.some(({ name }) => name === tool);
  const ownNotes = has(self) ? ` For your own past perspective use \`${self}\`.` : '';
  const reader = has(read) ? ` with \`${read}\`` : '';
  return `${heading}
This applies when an answer depends on history that you share with the user. Greetings, edits and questions that stand on their own need none of it, and there is no number of searches to reach. Only the user can make the memory forget: asked to forget something, say that you cannot, and where it is done. A single memory is deleted under Context → Explorer, where it is read, and what was said in a project or chat when that is deleted.

**1. Search when you are expected to remember.** When the user refers to a past exchange or a fact that is not in your context, look for it with \`${search}\` before you answer.${overlayChats}
**2. Tell a fact from an encounter.** What is lastingly true about the user belongs to the keystones; what was said and done on a certain day lives in memory.
**3. Read before you build on it.** Open the stored exchange itself${reader} before an answer rests on it. Summaries, notes and briefs are derived from exchanges; they are not transcripts.
**4. Widen a search that found nothing useful.** Drop filters, try other words, and go down to one short distinctive word.${ownNotes}
**5. Say so when it is not there.** When a search comes back empty or off target, tell the user plainly. Never present a near match as the thing they asked for.`;
}
