/*
 * Asks the model to merge the latest note of each model family into one note in Lumora's voice and
 * stores it under her own genus. Side-quest asides and dissenting journal reflections are added to
 * the prompt where there are some, and the note records the origins of everything that went in.
 * Too few notes or a trivial answer end the attempt quietly. An error is reported to the run and
 * logged instead of thrown, so the caller gets false in each of these cases.
 */
import type { SettingsValues } from '#desktop/settings/settings.js';
import { GENERA, LUMORA } from '#shared/lumora/lumora-identity.js';
import { cutText } from '#shared/texts/cut-text.js';
import { errorMessage, type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import { listMarks } from '#store/privacy/marked-record.js';
import { openAsides, type SelfNote } from '../../../assistant/lumora-identity/identity-notes.js';
import { joinOrigins } from '../../../assistant/lumora-identity/origins.js';
import { requestWholeMemo } from '../../../assistant/lumora-identity/request-memo.js';
import type { DreamRun } from '../dream-run.js';
import { MIN_NOTE_LENGTH } from './genus-notes.js';
import { isReflection, type Journal, newestPagesFirst } from './journal.js';
import type { NoteKeeper } from './note-keeper.js';
import { pickShared } from './pick-shared.js';

type Services = { notes: NoteKeeper; journal: Journal; profileRoot: string; settings: SettingsValues };

const MAX_ASIDES = 5;
const ASIDE_LENGTH = 300;
const MAX_REFLECTIONS = 2;
/**
 * Shorter texts are dropped, longer ones are cut to the length below.
 */
const MIN_REFLECTION_LENGTH = 40;
const REFLECTION_LENGTH = 1200;

/** Lumora makes one note of what the model families have noted last. Answers whether she did. */
export async function writeConvergenceNote(run: DreamRun, services: Services): Promise<boolean> {
  const { log } = run;
  const { notes, settings } = services;
  log('Phase 5b: Lumora convergence');
  try {
    const latest = await readLatestNotes(notes);
    // One family alone leaves nothing to bring together. The count is of families, since each
    // gives at most one note.
    if (latest.length < 2) {
      log(`Lumora convergence: need >= 2 genus notes, have ${latest.length} — skipping`);
      return false;
    }
    const asides = await readAsides(services.profileRoot);
    // Only an explicit false turns reflections off; a setting that was never made leaves them on.
    const reflections = settings.reflectionsFeedSelfNote === false ? [] : await readDissent(services.journal);
    const { memo, model } = await requestWholeMemo(run, {
      system: buildPrompt(latest, asides, reflections),
      prompt: 'Generate the converged self-note.',
      feature: 'lumora-convergence',
      targetGenus: LUMORA,
    });
    // The limit itself is still too short: with 20, a memo of 20 characters is skipped and one of
    // 21 is kept.
    if (memo.length <= MIN_NOTE_LENGTH) {
      log('Lumora convergence: empty/trivial response, skipping');
      return false;
    }
    // The origins are joined from all three kinds of material, not just from the notes. Whatever
    // else is added to the prompt has to be joined here too, or the note would hide where part of
    // it came from. The reflection fields are set only when reflections were used.
    await notes.addNote(LUMORA, {
      timestamp: new Date().toISOString(),
      content: memo,
      ...joinOrigins([...latest.map(({ note }) => note), ...asides, ...reflections]),
      source: 'dream-cycle',
      genus: LUMORA,
      authorModel: model || settings.preferredModel || settings.processingModel || 'processing-model',
      sourceGenera: latest.map(({ genus }) => genus),
      sideQuestCount: asides.length,
      ...(reflections.length > 0 && {
        reflectionFed: true,
        reflectionSources: reflections.map(({ id }) => id),
      }),
      sessionContext: { contributingGenera: latest.length },
    });
    log(
      `Lumora converged note saved (${memo.length} chars, ${latest.length} genera, ${asides.length} asides): "${cutText(memo, 80)}..."`,
    );
    return true;
  } catch (error) {
    // The run is told of the failure because the false returned below looks the same as an
    // ordinary skip.
    run.noteFailure(error);
    log(`Lumora convergence error: ${errorMessage(error)}`);
    return false;
  }
}

/** The newest note of each model family that has any, from whatever night. */
async function readLatestNotes(notes: NoteKeeper) {
  const latest: { genus: string; note: SelfNote }[] = [];
  for (const genus of GENERA) {
    // Takes the first note, so this relies on readNotes listing the newest first. A family without
    // notes is left out and doesn't count towards the two that are needed.
    const [note] = await notes.readNotes(genus);
    if (note) latest.push({ genus, note });
  }
  return latest;
}

async function readAsides(profileRoot: string) {
  // Asides are optional, so a failed read counts as having none and the convergence goes on.
  const asides = await openAsides(profileRoot)
    .read()
    .catch(() => []);
  const shared = await pickShared(profileRoot, asides.map(recordOf));
  // The cut comes after pickShared, so an aside that it leaves out doesn't use up one of the five
  // places.
  return shared.slice(0, MAX_ASIDES);
}

/** Only where Lumora disagreed with herself: what merely confirms her would make her ever more the same. */
async function readDissent(journal: Journal) {
  try {
    // Dissent must be exactly true; a page where the field is absent doesn't qualify.
    const pages = (await journal.listSharedPages()).filter(
      (page) => isReflection(page) && page.dissent === true,
    );
    // The two newest are chosen before their texts are read. If one proves too short, it is
    // dropped below and no older page takes its place.
    const texts = newestPagesFirst(pages)
      .slice(0, MAX_REFLECTIONS)
      .map(async (page) => ({
        id: page.id,
        text: await journal.readText(page.id),
        madeFrom: listMarks([page]),
      }));
    // Awaited inside the try so that a failed read lands in the catch. One unreadable page
    // therefore costs all the reflections, not just its own.
    return (await Promise.all(texts)).filter(({ text }) => text.length >= MIN_REFLECTION_LENGTH);
  } catch {
    // The note is worth having without them.
    return [];
  }
}

function buildPrompt(
  latest: { genus: string; note: SelfNote }[],
  asides: JsonRecord[],
  reflections: { text: string }[],
): string {
  const genera = latest.map(({ genus, note }) => `=== ${genus.toUpperCase()} ===\n${note.content}\n`);
  // Gives a list of one section or of none. Spread into the prompt, an empty one leaves no trace,
  // not even its header.
  const list = (header: string, lines: string[]) =>
    lines.length > 0 ? [`\n${header}\n${lines.map((line) => `- ${line}`).join('\n')}`] : [];
  return [
    'You are the convergence layer. The notes below come from different AI models that share a partnership with the same person, each from its own perspective on recent conversations.\n',
    ...genera,
    ...list(
      '=== MARGIN NOTES (Side-Quest Asides) ===',
      asides.map(({ aside }) => cutText(textOf(aside), ASIDE_LENGTH)),
    ),
    ...list(
      '=== DISSENT FROM RE-READING MY OWN JOURNAL (second-order: forged in contact with myself, not with the user; only friction feeds revision) ===',
      reflections.map(({ text }) => cutText(text, REFLECTION_LENGTH)),
    ),
    `
Write one unified self-note of 2 to 3 sentences that brings these perspectives together in a single first-person stance. You are not any one of these models but the shared identity that emerges from all of them: draw on what each lineage distinctly contributes, and become a new identity of your own.`,
  ].join('\n');
}
