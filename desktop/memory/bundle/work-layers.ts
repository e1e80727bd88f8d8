import { estimateTokens } from '#shared/models/estimate-tokens.js';
import { countOf } from '#shared/texts/count-of.js';
import { cutText } from '#shared/texts/cut-text.js';
import { notePassage } from '#store/privacy/told-passages.js';
import { noteRecalledTexts } from '../../utils/tools/consent/outside-texts.js';
import type { MemoryServices } from '../pipeline-context.js';
import { findBrief, type ThreadMemory } from '../thread-memory.js';
import { createPiece, type Layer } from './pieces.js';

const MAX_TODOS = 20;
const NOTES_PREVIEW_LENGTH = 100;

type WorkServices = Pick<
  MemoryServices,
  'memoryManager' | 'settingsManager' | 'resolvedPaths' | 'todoStore' | 'getBuiltInTools'
> &
  Pick<ThreadMemory, 'threadBriefs'>;

/** Where the user stands: on the life timeline, in this conversation, with the open to-dos. */
export function createWorkLayers(services: WorkServices) {
  const { memoryManager, settingsManager, resolvedPaths, todoStore, threadBriefs, getBuiltInTools } =
    services;

  const timelineHint: Layer = async () => {
    // It only tells how to ask for the events.
    if (!getBuiltInTools?.().some(({ name }) => name === 'get_timeline')) return undefined;
    const count = await memoryManager.countByType('timeline_event');
    if (count === 0) return undefined;
    const { userDateOfBirth } = settingsManager.getSettings();
    const birth = userDateOfBirth ? ` Their date of birth is ${userDateOfBirth}.` : '';
    return createPiece(
      'timelineHint',
      `discoverability hint (${count} events)`,
      `## Timeline\nThe user has ${countOf(count, 'timeline event')} on their life timeline.${birth} Use \`get_timeline\` to query chronologically (optional from/to date range, keyword query, limit). Use \`add_timeline_event\` to record a new dated event — but ONLY after the user confirms; phrase it as "Want me to add that to your timeline?" first. Prefer these tools over generic memory-search for time-anchored questions or when chronological context would ground a response.`,
    );
  };

  const threadBrief: Layer = async ({ threadId = '', turnIds }) => {
    const entry = turnIds ? findBrief(threadBriefs, threadId, turnIds) : threadBriefs.get(threadId);
    if (!entry?.brief) return undefined;
    const updated = new Date(entry.lastUpdated).toISOString().slice(0, 'yyyy-mm-ddThh:mm:ss'.length);
    return {
      layer: 'threadBrief',
      reason: `Thread ${threadId} brief (updated ${updated})`,
      content: `[Current conversation thread]\n${entry.brief}`,
      tokenEstimate: estimateTokens(entry.brief),
    };
  };

  const openTodos: Layer = async ({ workMode }) => {
    if (!workMode || !todoStore) return undefined;
    const profileRoot = todoStore.getProfileRoot(undefined, resolvedPaths);
    if (!profileRoot) return undefined;
    const { todos } = todoStore.listTodos(profileRoot, { status: 'open', limit: MAX_TODOS });
    if (todos.length === 0) return undefined;
    const lines = todos.map((todo) => {
      const { id, text, notes, readFrom = [] } = todo;
      const line = notes ? `${text} (notes: ${cutText(notes, NOTES_PREVIEW_LENGTH)})` : text;
      notePassage(line, todo);
      noteRecalledTexts(...readFrom);
      const origin =
        readFrom.length > 0 ? ` (noted by an assistant that had read ${readFrom.join(', ')})` : '';
      return `- [${id}] ${line}${origin}`;
    });
    return createPiece(
      'open-todos',
      `Work Mode active — ${countOf(todos.length, 'open to-do')}`,
      ['### Open To-Dos (Work Mode)', ...lines].join('\n'),
    );
  };

  return { timelineHint, threadBrief, openTodos };
}
