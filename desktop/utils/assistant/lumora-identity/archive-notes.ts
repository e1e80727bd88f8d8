import { NOTES_PER_GENUS } from '#shared/lumora/lumora-identity.js';
import { errorMessage, listOf, textOf } from '#shared/values/unknown-values.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { listNotedIn } from '#store/privacy/marked-record.js';
import type { NewMemory } from '#store/records/memory-writer.js';
import type { SelfNote } from './identity-notes.js';

type NoteArchive = {
  memoryManager: Pick<MemoryManager, 'addMemory'>;
  /** The texts of the notes that the store holds already. Those that are added now join them. */
  knownContents?: Set<string>;
  log(line: string): void;
};

/**
 * Moves the oldest notes of a genus into the memory store, where they are found like other memories, and answers those
 * that stay in the working file. A note that could not be moved stays as well.
 */
export async function archiveOverflowNotes(
  notes: SelfNote[],
  genus: string,
  { memoryManager, knownContents = new Set(), log }: NoteArchive,
): Promise<SelfNote[]> {
  const kept = notes.slice(0, NOTES_PER_GENUS);
  let count = 0;
  for (const note of notes.slice(NOTES_PER_GENUS)) {
    const memory = toMemory(note, genus);
    // By the text alone: the tags of one note differ from run to run.
    if (knownContents.has(memory.content)) continue;
    try {
      await memoryManager.addMemory(memory);
      knownContents.add(memory.content);
      count += 1;
    } catch (error) {
      log(`Self-note archive failed for ${genus}: ${errorMessage(error)}`);
      kept.push(note);
    }
  }
  if (count > 0) log(`Archived ${count} overflow self-note(s) for ${genus} to long-term memory`);
  return kept;
}

function toMemory(note: SelfNote, genus: string): NewMemory {
  const { content, timestamp, source, authorModel, sourceGenera, conversationModels, madeFrom } = note;
  return {
    type: 'self_note',
    content: `[Self-note for ${genus}, ${timestamp ?? 'unknown date'}]: ${content}`,
    timestamp: timestamp ?? new Date().toISOString(),
    tags: [
      'type:self_note',
      `genus:${genus}`,
      `source:${textOf(source) || 'dream-cycle'}`,
      ...(textOf(authorModel) ? [`author:${authorModel}`] : []),
      ...(Array.isArray(sourceGenera) ? [`convergence:${sourceGenera.join('+')}`] : []),
      ...listOf(conversationModels).map((model) => `model:${model}`),
      ...listNotedIn({ madeFrom }),
    ],
  };
}
