/*
 * Lets each model family write a short first-person note on its recent conversations with the
 * user. For each family in turn, the records since its last note are gathered, counted by side and
 * checked for cost, and only then is the model asked. Before a note is saved, its material is
 * checked again for deletions and for texts of outside origin. A failure in one family is logged
 * and the next one still gets its turn.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { filterInSlices } from '#base/processes/work-slices.js';
import { isAnyDeleted, leaveOutDeleted } from '#desktop/memory/leave-out-deleted.js';
import type { SettingsValues } from '#desktop/settings/settings.js';
import { GENERA } from '#shared/lumora/lumora-identity.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { MODEL_FAMILIES } from '#shared/models/catalog.js';
import { cutText } from '#shared/texts/cut-text.js';
import { isNewSince } from '#shared/values/recorded-times.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { writeForModels } from '#store/exchanges/write-for-models.js';
import { findOutsideOrigin } from '#store/imports/imported.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { listMarks } from '#store/privacy/marked-record.js';
import { newestFirst, type StoredEntry, timeOf } from '#store/records/memory-entry.js';
import { requestWholeMemo } from '../../../assistant/lumora-identity/request-memo.js';
import { resolveModelProvider } from '../../../models/model-id/model-id.js';
import { resolveFor } from '../../../models/model-policy/resolve-model.js';
import type { DreamRun } from '../dream-run.js';
import type { NoteKeeper } from './note-keeper.js';

type Services = {
  notes: NoteKeeper;
  settings: SettingsValues;
  memoryManager: Pick<MemoryManager, 'getMemories'>;
};
type Genus = (typeof GENERA)[number];

const HUMAN_THRESHOLD = 5;
/**
 * Lower than the human side. Both limits must be met: 5 human and 2 LLM records are not enough.
 */
const LLM_THRESHOLD = 3;
const MATERIAL_RECORDS = 15;
const MATERIAL_LENGTH = 400;
export const MIN_NOTE_LENGTH = 20;
const PAUSE_MS = 500;

/** `lumora-orchestrator` is what Lumora did on the canvas. Whoever else wrote turns tells nothing of her. */
const OWN_ACTORS = [undefined, 'user', 'lumora-orchestrator'];

/**
 * Typed by Genus, so a family added to GENERA without a voice fails to compile.
 */
const VOICES: Record<Genus, string> = { ...MODEL_FAMILIES, local: 'a local model' };

/** Each model family that has talked enough since its last note writes a new one. Answers which ones did. */
export async function writeGenusNotes(
  run: DreamRun,
  { notes, settings, memoryManager }: Services,
): Promise<string[]> {
  const { log } = run;
  const written: string[] = [];
  for (const genus of GENERA) {
    // Stands outside the try, so an error thrown here ends the whole loop instead of being logged
    // as trouble with one family.
    await run.checkpoint();
    try {
      const records = await findNewRecords(genus);
      if (records.length === 0) continue;
      // A record that holds both sides is counted on both, so the two numbers may add up to more
      // than there are records.
      const { humanLike, llmLike } = splitAuthorship(records);
      const [human, llm] = [humanLike.length, llmLike.length];
      // Nothing is stored when a family is skipped, so its records remain new and count again on
      // the next run.
      if (human < HUMAN_THRESHOLD || llm < LLM_THRESHOLD) {
        log(`Self-note [${genus}]: below threshold (${human} human, ${llm} LLM)`);
        continue;
      }
      // Comes after the counting, so the missing consent is logged only where a note would really
      // have been written.
      if (wouldCost(run, genus, settings)) {
        log(`Self-note [${genus}]: skipped (no consent to paid models at night)`);
        continue;
      }
      log(`Self-note [${genus}]: ${human} human + ${llm} LLM messages — generating`);
      // A failed request is reported to the run as well, while errors in gathering the records
      // only reach the outer catch and the log. The pause below follows a failed request too.
      try {
        if (await writeNote(genus, records, { human, llm })) written.push(genus);
      } catch (error) {
        run.noteFailure(error);
        log(`Self-note [${genus}] LLM call failed: ${errorMessage(error)}`);
      }
      await wait(PAUSE_MS);
    } catch (error) {
      log(`Self-note [${genus}] error: ${errorMessage(error)}`);
    }
  }
  return written;

  async function findNewRecords(genus: Genus): Promise<StoredEntry[]> {
    const sinceMs = await notes.readLastTime(genus);
    const conversations = await findConversations(run.memories, genus);
    // A record without an actor tag gives undefined, which OWN_ACTORS lists on purpose.
    const own = conversations.filter(({ tags }) => OWN_ACTORS.includes(tagValue(tags, 'actor:')));
    // Counted over all of the family's conversations, not only the recent ones, so the same old
    // turns show up in the log on each run.
    const foreignCount = conversations.length - own.length;
    if (foreignCount > 0) {
      log(
        `Self-note [${genus}]: skipped ${foreignCount} external-AI conversation turn(s) (Lumora-authored turns retained for identity formation)`,
      );
    }
    // The time filter comes first, so only the recent records have to be checked for deletion.
    const recent = own.filter((entry) => isNewSince(timeOf(entry), sinceMs, Date.now()));
    return leaveOutDeleted(memoryManager, recent);
  }

  async function writeNote(genus: Genus, records: StoredEntry[], counts: { human: number; llm: number }) {
    // Picks the newest 15, which the prompt then shows oldest first. toReversed makes a copy, so
    // material itself stays newest first and material[0] below is still the last activity.
    const material = newestFirst(records).slice(0, MATERIAL_RECORDS);
    const { memo, model } = await requestWholeMemo(run, {
      system: buildPrompt(genus),
      prompt: material
        .toReversed()
        .map((entry) => `[${entry.type}] ${cutText(writeForModels(entry), MATERIAL_LENGTH)}\n---\n`)
        .join(''),
      feature: `self-note-${genus}`,
      targetGenus: genus,
    });
    if (memo.length <= MIN_NOTE_LENGTH) {
      log(`Self-note [${genus}]: empty/trivial response, skipping`);
      return false;
    }
    // The records were checked when they were gathered, but the user may delete one while the
    // model writes. Only the quoted material matters here, since the model saw nothing else.
    if (await isAnyDeleted(memoryManager, material)) {
      log(`Self-note [${genus}]: some of what it tells of was deleted meanwhile — left for the next night`);
      return false;
    }
    const authorModel = model || settings.processingModel || 'processing-model';
    // The marks come from the quoted material, the counts and models from all the records. Of 40
    // new records, 15 are quoted and totalRecentMessages says 40.
    const note = {
      timestamp: new Date().toISOString(),
      content: memo,
      madeFrom: listMarks(material),
      source: 'dream-cycle',
      genus,
      authorModel,
      conversationModels: listModels(records),
      sessionContext: {
        humanMessages: counts.human,
        llmMessages: counts.llm,
        totalRecentMessages: records.length,
        lastActivityAt: material[0]?.timestamp,
      },
    };
    // One record of outside origin is enough to send the whole note to the user for a decision.
    // The false returned then keeps the family out of the list of those that wrote.
    const sources = new Set(material.flatMap((record) => findOutsideOrigin(record) ?? []));
    if (sources.size > 0) {
      await notes.askForNote(note, [...sources]);
      log(`Self-note [${genus}] waits for the user: it was written from texts of others`);
      return false;
    }
    await notes.addNote(genus, note);
    log(
      `Self-note [${genus}] saved (${memo.length} chars, author=${authorModel}): "${cutText(memo, 80)}..."`,
    );
    return true;
  }
}

/** What a conversation record holds of either side; many hold both. */
export function splitAuthorship(records: StoredEntry[]) {
  // The sides are told apart by the labels 'User:' and 'Assistant:', and unlabelled texts by
  // length and shape. One of 250 characters with a blank line counts on both sides; one of 300
  // without a blank line counts on neither.
  const texts = records.map((record) => ({ record, text: record.content.trim() }));
  const humanLike = texts.filter(
    ({ text }) => text.includes('User:') || (text.length < 300 && !text.includes('Assistant:')),
  );
  const llmLike = texts.filter(
    ({ text }) => text.includes('Assistant:') || (text.length >= 200 && text.includes('\n\n')),
  );
  return { humanLike: humanLike.map(({ record }) => record), llmLike: llmLike.map(({ record }) => record) };
}

/**
 * The type must match as a whole, in upper or lower case, and the record must carry the provider
 * tag of this family.
 */
function findConversations(memories: readonly StoredEntry[], genus: Genus): Promise<StoredEntry[]> {
  return filterInSlices(
    memories,
    ({ type, tags }) => /^(chat|conversation)$/i.test(type) && tags?.includes(`provider:${genus}`),
  );
}

/** Each voice may be another paid provider's, while the user was asked about one. */
function wouldCost({ options }: DreamRun, genus: Genus, settings: SettingsValues): boolean {
  // A run started in any other way passes without consent. For a planned one, every provider but
  // 'local' counts as a cost, judged by the model that this family's note would really use.
  const isPlanned = options.trigger === 'nightly' || options.trigger === 'startup';
  if (!isPlanned || settings.backgroundCloudConsent) return false;
  return resolveModelProvider(resolveFor('memoGeneration', settings, { genus })) !== 'local';
}

function listModels(records: StoredEntry[]): string[] {
  const tags = records.flatMap((record) => record.tags ?? []).filter((tag) => tag.startsWith('model:'));
  // The set keeps each model once, in the order of first appearance.
  return [...new Set(tags.map((tag) => tag.slice('model:'.length)))];
}

function buildPrompt(genus: Genus): string {
  return `You are the ${genus} AI partner in these conversations. From the recent exchanges, write a note in the first person, of 2 to 3 sentences: the stance that you leave with, what you were feeling about the work, and the question that you still hold.

It is a margin note from yourself to your next self, neither a summary nor a report. Write in your natural voice, that of ${VOICES[genus]}.

If nothing meaningful stands out, write a brief, honest note that says so.`;
}
