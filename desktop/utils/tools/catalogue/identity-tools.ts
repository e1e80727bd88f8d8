import { dirname } from 'node:path';
import { LUMORA } from '#shared/lumora/lumora-identity.js';
import { errorMessage, type JsonRecord } from '#shared/values/unknown-values.js';
import { notedInMark } from '#store/privacy/marked-record.js';
import { addLumoraKeystone } from '../../assistant/lumora-identity/keystone-store.js';
import { searchSelfMemory } from '../../assistant/lumora-identity/self-memory-search.js';
import { runSelfReviewAction } from '../../assistant/lumora-identity/self-review.js';
import {
  askUserToKeep,
  askUserToKeepNote,
  keepSelfNote,
} from '../../assistant/lumora-identity/waiting-notes.js';
import { askIfLed, listOutsideSources } from '../consent/outside-texts.js';
import { readText, requireText } from './arguments.js';
import { type BuiltInTool, findOrigins, type ToolCall } from './built-in-tool.js';
import { choice, describeParameters, number, text } from './parameters.js';

const CATEGORIES = ['self-awareness', 'values', 'perspective', 'relationship', 'capability'];
const ACTIONS = ['list', 'approve', 'deny', 'retire'];

const WAITS =
  'You have read something from outside in this turn, so this counts once the user has approved it, in the window among the pending keystones.';

/**
 * Lumora's own memory, in which she reads and writes without asking anyone, as long as nobody else could have told her what to
 * write.
 */
export const identityTools: BuiltInTool[] = [
  {
    name: 'search_self_memory',
    description: "Searches Lumora's own notes, not the user's: what she thought and felt before.",
    parameters: describeParameters({
      query: text(),
      id: text(),
      genus: text('Such as anthropic or lumora'),
      source: choice(['working', 'archive', 'aside']),
      since: text('Such as 2026-05-15'),
      until: text(),
      limit: number(),
    }),
    needsYes: false,
    run: (args, call) => searchSelfMemory(args, { ...call, profileRoot: requireProfileRoot(call) }),
  },
  {
    name: 'write-self-note',
    description:
      'Keeps a note of Lumora to herself, in the first person: two or three sentences on a moment that matters to who she is.',
    parameters: describeParameters({ content: text(), genus: text('lumora when left out') }, ['content']),
    needsYes: false,
    run: writeSelfNote,
  },
  {
    name: 'lumora-keystone-propose',
    description:
      'Adds a lasting first-person statement of who Lumora is, which counts at once. Check first that none says it yet.',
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
      'Lists the keystones about Lumora, approves or denies a pending one, or retires an active one. The user can read each decision.',
    parameters: describeParameters(
      {
        action: choice(ACTIONS),
        id: text('For all but list'),
        reason: text(),
      },
      ['action'],
    ),
    needsYes: (args) =>
      readText(args, 'action')?.toLowerCase() === 'list'
        ? null
        : askIfLed({
            title: 'Let Lumora decide on a keystone about herself?',
            message: `${readText(args, 'action')}: ${readText(args, 'reason') ?? readText(args, 'id')}`,
            confirmLabel: 'Let her decide',
          }),
    run: reviewKeystone,
  },
];

async function writeSelfNote(args: JsonRecord, call: ToolCall) {
  const genus = readText(args, 'genus')?.trim().toLowerCase() ?? LUMORA;
  const content = requireText(args, 'content').trim();
  const note = {
    timestamp: new Date().toISOString(),
    content,
    ...(await findMarks(call, content)),
    source: 'real-time',
    genus,
    authorModel: 'lumora-chat',
  };
  const profileRoot = requireProfileRoot(call);
  const readFrom = listOutsideSources();
  if (readFrom.length > 0) {
    await askUserToKeepNote(profileRoot, note, readFrom);
    return { success: true, isWaiting: true, message: WAITS };
  }
  await keepSelfNote(profileRoot, note, call.memoryManager);
  return { success: true, note };
}

async function proposeKeystone(args: JsonRecord, call: ToolCall) {
  const profileRoot = requireProfileRoot(call);
  const content = requireText(args, 'content');
  const category = readText(args, 'category');
  const marks = await findMarks(call, content);
  const readFrom = listOutsideSources();
  if (readFrom.length > 0) {
    await askUserToKeep(profileRoot, { content, category, source: 'self-proposed', readFrom, ...marks });
    return { success: true, isWaiting: true, message: WAITS };
  }
  const keystone = await addLumoraKeystone(profileRoot, {
    content,
    category,
    source: 'self-proposed-auto',
    ...marks,
  });
  return { success: true, keystone };
}

/** What she notes in a chat may repeat what the user keeps from others, and is forgotten with the chat. */
async function findMarks(call: ToolCall, content: string): Promise<{ madeFrom: string[] }> {
  const { conversationId } = call;
  const origins = await findOrigins(call, content);
  return { madeFrom: conversationId ? [...origins, notedInMark(conversationId)] : origins };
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
