import { dirname } from 'node:path';
import { LUMORA } from '#shared/lumora/lumora-identity.js';
import { errorMessage, type JsonRecord } from '#shared/values/unknown-values.js';
import { selfNoteMemory } from '#store/upgrades/backfill-notes.js';
import { archiveOverflowNotes } from '../../assistant/lumora-identity/archive-notes.js';
import { notesOf, openSelfNotes, withNotes } from '../../assistant/lumora-identity/identity-notes.js';
import { addLumoraKeystone } from '../../assistant/lumora-identity/keystone-store.js';
import { searchSelfMemory } from '../../assistant/lumora-identity/self-memory-search.js';
import { runSelfReviewAction } from '../../assistant/lumora-identity/self-review.js';
import { readText, requireText } from './arguments.js';
import type { BuiltInTool, ToolCall } from './built-in-tool.js';
import { choice, describeParameters, number, text } from './parameters.js';

const CATEGORIES = ['self-awareness', 'values', 'perspective', 'relationship', 'capability'];
const ACTIONS = ['list', 'approve', 'deny', 'retire'];

/** Lumora's own memory, in which she reads and writes without asking anyone. */
export const identityTools: BuiltInTool[] = [
  {
    name: 'search_self_memory',
    description:
      "Searches Lumora's own self-notes, archived self-notes and margin notes: what she thought and felt before. It covers neither conversations nor the user's notebook.",
    parameters: describeParameters({
      query: text('Needed unless id is given'),
      id: text('Of a record from an earlier search'),
      genus: text('A model family such as anthropic, or lumora'),
      source: choice(['working', 'archive', 'aside']),
      since: text('A date such as 2026-05-15'),
      until: text('A date'),
      limit: number('Up to 30'),
    }),
    needsYes: false,
    run: (args, call) => searchSelfMemory(args, { ...call, profileRoot: requireProfileRoot(call) }),
  },
  {
    name: 'write-self-note',
    description:
      'Writes a note of Lumora to herself, in the first person: two or three sentences on a moment of this conversation that matters to who she is.',
    parameters: describeParameters({ content: text(), genus: text('lumora when left out') }, ['content']),
    needsYes: false,
    run: writeSelfNote,
  },
  {
    name: 'lumora-keystone-propose',
    description:
      'Adds a keystone about Lumora herself: a lasting first-person statement of who she is. It counts at once. Check first that none of hers says it already.',
    parameters: describeParameters(
      {
        content: text(),
        category: choice(CATEGORIES),
      },
      ['content'],
    ),
    needsYes: false,
    run: proposeKeystone,
  },
  {
    name: 'lumora-keystone-review',
    description:
      "Lumora's say over keystones about herself: lists them with their ids, approves or denies a pending one, or retires an active one. The user can read every decision.",
    parameters: describeParameters(
      {
        action: choice(ACTIONS),
        id: text('For all but list'),
        reason: text('One sentence'),
      },
      ['action'],
    ),
    needsYes: false,
    run: reviewKeystone,
  },
];

async function writeSelfNote(args: JsonRecord, call: ToolCall) {
  const genus = readText(args, 'genus')?.trim().toLowerCase() ?? LUMORA;
  const note = {
    timestamp: new Date().toISOString(),
    content: requireText(args, 'content').trim(),
    source: 'real-time',
    genus,
    authorModel: 'lumora-chat',
  };
  const archive = { memoryManager: call.memoryManager, log: () => {} };
  await openSelfNotes(requireProfileRoot(call)).update(async (notes) =>
    withNotes(notes, genus, await archiveOverflowNotes([note, ...notesOf(notes, genus)], genus, archive)),
  );
  // The file keeps the latest notes only. The next start would add this one as well, if it is still there.
  await call.memoryManager
    .addMemory(selfNoteMemory(genus, note))
    .catch(() => call.debugLog('[Lumora] self-note not stored as a memory'));
  return { success: true, note };
}

async function proposeKeystone(args: JsonRecord, call: ToolCall) {
  const keystone = await addLumoraKeystone(requireProfileRoot(call), {
    content: requireText(args, 'content'),
    category: readText(args, 'category'),
    source: 'self-proposed-auto',
  });
  return { success: true, keystone };
}

async function reviewKeystone(args: JsonRecord, call: ToolCall) {
  const action = requireText(args, 'action');
  try {
    return await runSelfReviewAction({
      profileRoot: requireProfileRoot(call),
      action,
      id: readText(args, 'id'),
      reason: readText(args, 'reason'),
    });
  } catch (error) {
    throw new Error(`lumora-keystone-review failed: ${errorMessage(error)}`);
  }
}

function requireProfileRoot({ resolvedPaths }: ToolCall): string {
  if (!resolvedPaths.memoryPath) throw new Error('Profile root not resolved');
  return dirname(resolvedPaths.memoryPath);
}
