import { dirname, join } from 'node:path';
import { readIfPresent } from '#base/files/json-file.js';
import { rm } from '#base/files/rename-and-remove.js';
import { filterInSlices } from '#base/processes/work-slices.js';
import type { OverlayMessage } from '#shared/lumora/lumora-chat.js';
import { parseMaybeJson } from '#shared/values/parse-maybe-json.js';
import { isRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { listNotedIn, notedInMark } from '#store/privacy/marked-record.js';
import type { ConversationStore } from '../lumora-conversations/conversation-store.js';
import { filterNotes, openSelfNotes } from './identity-notes.js';
import { openKeystoneFile } from './keystone-store.js';

type ForgetServices = {
  memoryManager: Pick<MemoryManager, 'baseMemoryPath' | 'forgetEntries' | 'getMemories'>;
  lumoraConversations: Pick<ConversationStore, 'readConversation'>;
};

/** The tools by which she notes something, under "content". */
const NOTING_TOOLS: ReadonlySet<string> = new Set(['write-self-note', 'lumora-keystone-propose']);
/** How a note begins that has gone to long-term memory. */
const ARCHIVED_BEGINNING = /^\[Self-note for [^\]]*\]: /;

/** What she has noted, of a memory of it. */
export const readNotedText = (content: string) => content.replace(ARCHIVED_BEGINNING, '').trim();

/**
 * Takes out all that Lumora has noted about herself in these conversations, and what was made of it later: every model would
 * else go on being told what the user has deleted.
 */
export async function forgetNotedIn(
  conversations: ReadonlySet<string>,
  { memoryManager, lumoraConversations }: ForgetServices,
  /** Where only a part of them was deleted: what she has noted in the other messages stays. */
  isDeleted: (message: OverlayMessage) => boolean = () => true,
): Promise<void> {
  const profileRoot = dirname(memoryManager.baseMemoryPath);
  const marks = new Set(Array.from(conversations, notedInMark));
  const noted = await listNotedTexts(conversations, lumoraConversations, isDeleted);
  let isAnyUnmarked = false;
  const isGone = (record: unknown) => {
    const { content, madeFrom, tags } = recordOf(record);
    const origins = listNotedIn({ madeFrom: [...listOf(madeFrom), ...listOf(tags)] });
    const text = readNotedText(textOf(content));
    if (origins.length > 0) return origins.some((mark) => marks.has(mark)) && !noted.kept.has(text);
    // Earlier versions did not keep where she had noted something.
    const isUnmarked = noted.deleted.has(text);
    isAnyUnmarked ||= isUnmarked;
    return isUnmarked;
  };
  const isKept = (record: unknown) => !isGone(record);

  const selfNotes = openSelfNotes(profileRoot);
  if (Object.values(await selfNotes.read()).some((notes) => listOf(notes).some(isGone))) {
    await selfNotes.update((genera) => filterNotes(genera, isKept));
  }
  const keystoneFile = openKeystoneFile(profileRoot);
  if (Object.values(await keystoneFile.read()).some((list) => list.some(isGone))) {
    await keystoneFile.update(({ approved, pending, denied }) => ({
      approved: approved.filter(isKept),
      pending: pending.filter(isKept),
      denied: denied.filter(isKept),
    }));
  }
  const briefPath = join(profileRoot, 'lumora-identity-brief.json');
  const brief = parseMaybeJson(await readIfPresent(briefPath));
  // The next night writes another one. Of a damaged one, nobody knows what it tells.
  if (brief !== null && (isAnyUnmarked || !isRecord(brief) || isGone(brief))) await rm(briefPath);

  const copies = await filterInSlices(
    await memoryManager.getMemories({ withDeleted: true }),
    (entry) => entry.type === 'self_note' && isGone(entry),
    { pauseMs: 0 },
  );
  if (copies.length > 0) await memoryManager.forgetEntries(copies.map(({ id }) => id));
}

/** Throws where the user has deleted a conversation meanwhile in whose notes a text has its origin: it would tell of it again. */
export async function refuseForgotten(
  memoryManager: Pick<MemoryManager, 'wasEnded'>,
  text: { madeFrom?: unknown },
): Promise<void> {
  for (const mark of listNotedIn(text)) {
    const id = mark.slice(notedInMark('').length);
    if (await memoryManager.wasEnded(`conversation:${id}`))
      throw new Error('The chat that it tells of was deleted meanwhile');
  }
}

/** What she has noted in these conversations, as they still tell. */
async function listNotedTexts(
  conversations: ReadonlySet<string>,
  { readConversation }: ForgetServices['lumoraConversations'],
  isDeleted: (message: OverlayMessage) => boolean,
): Promise<Record<'deleted' | 'kept', ReadonlySet<string>>> {
  const texts = { deleted: new Set<string>(), kept: new Set<string>() };
  for (const id of conversations) {
    for (const message of (await readConversation(id))?.messages ?? []) {
      const calls = message.role === 'assistant' ? message.toolCalls : [];
      const noted = calls.filter(({ name }) => NOTING_TOOLS.has(name));
      for (const { args } of noted)
        texts[isDeleted(message) ? 'deleted' : 'kept'].add(textOf(args.content).trim());
    }
  }
  texts.deleted.delete('');
  return texts;
}
