/*
 * Asks a model for new keystones on the basis of Lumora's convergence notes, her asides and recent
 * journal entries, then decides what becomes of each proposal. A proposal is first compared with
 * the known keystones; one that rests on the journal is then scored against other memories. What
 * passes is stored as active, and the rest waits as pending. All accepted proposals are gathered
 * first and stored in a single update at the end. Helpers that fail lean to the cautious side or
 * go on with less material, while other errors end the phase and are noted on the run.
 */
import {
  LUMORA,
  type LumoraKeystone,
  type LumoraKeystones,
  type PendingLumoraKeystone,
} from '#shared/lumora/lumora-identity.js';
import { cutText } from '#shared/texts/cut-text.js';
import { DAY_MS } from '#shared/values/durations.js';
import { errorMessage, isRecord, type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { listMarks } from '#store/privacy/marked-record.js';
import { refuseForgotten } from '../../../assistant/lumora-identity/forget-noted-in.js';
import { openAsides } from '../../../assistant/lumora-identity/identity-notes.js';
import {
  generateId,
  isActive,
  readLumoraKeystones,
  readStoredKeystones,
  updateLumoraKeystones,
} from '../../../assistant/lumora-identity/keystone-store.js';
import { joinOrigins } from '../../../assistant/lumora-identity/origins.js';
import { requestMemo } from '../../../assistant/lumora-identity/request-memo.js';
import { requireModelList } from '../../../models/model-output/parse-model-list.js';
import type { DreamRun } from '../dream-run.js';
import { pickCorroborationScore } from './corroboration.js';
import { authorOf, isByProgram, type Journal, newestPagesFirst } from './journal.js';
import { buildMiningPrompt, type JournalEntry } from './mining-prompt.js';
import {
  CAREFUL_WORD_SHARE,
  findNearDuplicateKeystone,
  findNearDuplicateKeystoneSemantic,
} from './near-duplicates.js';
import type { NoteKeeper } from './note-keeper.js';
import { pickShared } from './pick-shared.js';

type Services = {
  notes: NoteKeeper;
  journal: Journal;
  profileRoot: string;
  memoryManager: Pick<MemoryManager, 'embedText' | 'vectorSearch' | 'wasEnded'>;
};

const JOURNAL_ENTRIES = 4;
/**
 * Measured on the plain text, without markup: an entry of 79 characters is passed over, one of 80
 * is used.
 */
const MIN_ENTRY_LENGTH = 80;
const ENTRY_LENGTH = 2400;
const DENIAL_DAYS = 90;
const MAX_PROPOSALS = 2;
const MIN_CONTENT_LENGTH = 10;
const MAX_CLAIM_LENGTH = 500;
/**
 * Reaching this score exactly is enough.
 */
const CORROBORATED = 0.55;

/**
 * Finds in Lumora's notes what has become part of her. That counts at once, except for what only her journal says: other
 * memories have to bear it out, or it waits for review.
 */
export async function mineKeystones(run: DreamRun, services: Services): Promise<void> {
  const { log } = run;
  const { profileRoot, memoryManager } = services;
  log('Phase 5c: Lumora keystone mining');
  try {
    const notes = await services.notes.readNotes(LUMORA);
    // Asides that cannot be read count as none, so that the notes alone can still carry the
    // mining.
    const stored: unknown[] = await openAsides(profileRoot)
      .read()
      .catch(() => []);
    const asides = await pickShared(profileRoot, stored.filter(isRecord));
    const journal = await readJournal();
    // Either kind of material is enough by itself: one note with three asides goes on, one note
    // with two asides stops. Journal entries do not count towards this.
    if (notes.length < 2 && asides.length < 3) {
      log(
        `Phase 5c: Need >= 2 convergence notes or >= 3 asides, have ${notes.length} notes + ${asides.length} asides — skipping`,
      );
      return;
    }
    const { memo } = await requestMemo(run, {
      system: buildMiningPrompt(await readStoredKeystones(profileRoot), { notes, asides, journal }),
      prompt: 'Identify stable identity patterns from these reflections.',
      feature: 'keystone-mining',
    });
    const proposals = requireModelList(memo);
    if (proposals.length === 0) {
      log('Phase 5c: No clear patterns found yet — skipping proposals');
      return;
    }
    // The model saw the material as a whole, and nothing tells which piece led to which proposal.
    // So each keystone carries the origins of all of it.
    const origins = joinOrigins([...notes, ...asides, ...journal]);
    // Cut to two before the malformed ones are dropped, so a broken proposal among the first two
    // is not replaced by the third.
    await take(proposals.slice(0, MAX_PROPOSALS).filter(isRecord), journal, origins);
  } catch (error) {
    run.noteFailure(error);
    log(`Phase 5c mining error: ${errorMessage(error)}`);
  }

  // The journal is an extra here: if loading fails midway, the entries read so far are returned
  // and mining goes on with them.
  async function readJournal(): Promise<JournalEntry[]> {
    const entries: JournalEntry[] = [];
    try {
      const pages = newestPagesFirst(await services.journal.listSharedPages()).slice(0, JOURNAL_ENTRIES);
      for (const page of pages) {
        const text = cutText(await services.journal.readText(page.id), ENTRY_LENGTH);
        if (text.length < MIN_ENTRY_LENGTH) continue;
        entries.push({
          id: page.id,
          title: page.title,
          createdAt: page.createdAt,
          author: authorOf(page),
          text,
          madeFrom: listMarks([page]),
          isByProgram: isByProgram(page),
        });
      }
    } catch (error) {
      log(`Phase 5c journal load (non-fatal): ${errorMessage(error)}`);
    }
    return entries;
  }

  async function take(
    proposals: JsonRecord[],
    journal: JournalEntry[],
    origins: Pick<LumoraKeystone, 'madeFrom'>,
  ): Promise<void> {
    const proposedAt = new Date().toISOString();
    // Read again, since others may have changed them while the model was thinking.
    const known = listKnown(await readLumoraKeystones(profileRoot));
    const mined: PendingLumoraKeystone[] = [];
    // One entry written by a program is enough to fill this list for every proposal of the run,
    // also for those said to rest on reflections, since the model had that entry before it.
    const readFrom = journal
      .filter((entry) => entry.isByProgram)
      .map(({ title }) => `the journal entry “${title}”`);
    let duplicates = 0;
    for (const { content: given, category, basis, claim } of proposals) {
      const content = textOf(given).trim();
      if (content.length <= MIN_CONTENT_LENGTH) continue;
      // Those already accepted in this loop are compared too, so that two proposals that say the
      // same cannot both get in tonight.
      if (await isDuplicate(content, [...known, ...mined])) {
        duplicates += 1;
        continue;
      }
      const keystone = {
        id: generateId(),
        content,
        category: textOf(category).trim().toLowerCase() || 'self-awareness',
        ...origins,
        ...(readFrom.length > 0 && { readFrom }),
        proposedAt,
        confidence: 0.8,
        reaffirmedCount: 0,
        lastReviewedAt: null,
      };
      // Then only the user decides.
      const approval =
        readFrom.length > 0 ? { status: 'pending' } : { approvedAt: proposedAt, status: 'active' };
      // Any basis other than exactly "journal", a missing one included, takes this way and is
      // never scored against memories.
      if (basis !== 'journal') {
        mined.push({ ...keystone, source: 'dream-cycle-mining-auto', ...approval });
        continue;
      }
      // Without a claim, the keystone's own text is searched for.
      const score = await corroborate(content, textOf(claim) || content, journal);
      // Rounded for the record only; the decision below uses the exact score. A score of 0.5496 is
      // stored as 0.55 and still stays pending.
      const corroborationScore = Math.round(score * 1000) / 1000;
      // A sufficient score does not always make it active: if a program's entry was among the
      // material, the approval spread in here says pending. Below the threshold, the claim is kept
      // with the keystone for whoever reviews it.
      mined.push(
        score >= CORROBORATED
          ? { ...keystone, source: 'journal-mining-auto', ...approval, corroborationScore }
          : {
              ...keystone,
              source: 'journal-mining',
              status: 'pending',
              corroborationScore,
              ...(textOf(claim) && { claim: textOf(claim) }),
            },
      );
    }
    const approved = mined.filter(isActive);
    const queued = mined.filter((keystone) => !isActive(keystone));
    // Has to come before the update: if it throws, none of tonight's proposals is stored.
    await refuseForgotten(memoryManager, origins);
    // Adds to the lists handed to the callback, not to those read earlier for the comparison, so
    // that what changed in between is not overwritten with old contents.
    await updateLumoraKeystones(profileRoot, (keystones) => {
      keystones.approved.push(...approved);
      keystones.pending.push(...queued);
    });
    const skipped = duplicates > 0 ? `, skipped ${duplicates} near-duplicate(s)` : '';
    log(`Phase 5c: Auto-approved ${approved.length} Lumora keystone(s)${skipped}`);
    const corroborated = approved.filter(({ source }) => source === 'journal-mining-auto').length;
    if (corroborated + queued.length === 0) return;
    log(
      `Phase 5c: ${corroborated + queued.length} journal-mined candidate(s), ${corroborated} corroborated (auto-approved), ${queued.length} queued for review`,
    );
  }

  // The comparison by words comes first, since it needs no model; texts are embedded only when it
  // finds nothing. It asks for the higher word share because meaning is checked as well. If the
  // check fails, the proposal counts as new.
  async function isDuplicate(content: string, known: Pick<LumoraKeystone, 'id' | 'content' | 'status'>[]) {
    try {
      const lexical = findNearDuplicateKeystone(content, known, { threshold: CAREFUL_WORD_SHARE });
      const { match, similarity } = lexical
        ? { match: lexical, similarity: 0 }
        : await findNearDuplicateKeystoneSemantic(content, known, (text) => memoryManager.embedText(text));
      if (!match) return false;
      const how = lexical ? 'lexical' : `semantic ${similarity.toFixed(2)}`;
      log(
        `Phase 5c: skipped near-duplicate (${how}) of ${match.id || '?'} [${match.status || 'active'}]: "${cutText(content, 70)}…"`,
      );
      return true;
    } catch (error) {
      log(`Phase 5c: duplicate check failed (${errorMessage(error)}) — proposal kept`);
      return false;
    }
  }

  // Answers the best score among the memories that do not come from the journal. A failed search
  // answers 0, which is below the threshold, so the keystone waits for review.
  async function corroborate(content: string, claim: string, journal: JournalEntry[]): Promise<number> {
    try {
      const hits = await memoryManager.vectorSearch(cutText(claim, MAX_CLAIM_LENGTH), 8);
      // Leaves out the hits that stand for the very entries the proposal was mined from; page "p1"
      // would be found as "nb_p1".
      const { topScore, topId, considered, excluded } = pickCorroborationScore(hits, {
        excludeIds: journal.map(({ id }) => `nb_${id}`),
      });
      log(
        `Phase 5c: corroboration for "${cutText(content, 50)}…": top ${topScore.toFixed(3)}${topId ? ` (${topId})` : ''}, ${considered} considered, ${excluded} journal-derived excluded`,
      );
      return topScore;
    } catch (error) {
      log(`Phase 5c: corroboration search failed (${errorMessage(error)}) — routing candidate to review`);
      return 0;
    }
  }
}

/** What Lumora holds, thinks about, or has lately turned down. */
function listKnown({ approved, pending, denied }: LumoraKeystones) {
  // A denial without a readable date gives NaN, and the comparison is then false, so it does not
  // block a new proposal.
  const isRecent = ({ deniedAt }: LumoraKeystones['denied'][number]) =>
    Date.now() - Date.parse(deniedAt ?? '') < DENIAL_DAYS * DAY_MS;
  // Pending keystones block a repetition just like active ones. The status set on the denied ones
  // shows up in the log line about a duplicate.
  return [
    ...approved.filter(isActive),
    ...pending,
    ...denied.filter(isRecent).map((keystone) => ({ ...keystone, status: 'denied' })),
  ];
}
