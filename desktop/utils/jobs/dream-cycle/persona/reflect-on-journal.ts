/*
 * Lets Lumora reread chosen journal pages and stores what she writes about them as a new page. The
 * pages are listed and `selectReflectionEntries` either picks some or names a reason to wait. The
 * texts are then loaded and sent to a model together with her current note, and the verdict line
 * is split off the answer before it is saved. Too few readable pages or too short an answer end
 * the phase with a log line and nothing written. Errors are noted on the run and do not reach the
 * caller.
 */
import type { SettingsValues } from '#desktop/settings/settings.js';
import { GENERA, LUMORA } from '#shared/lumora/lumora-identity.js';
import { cutText } from '#shared/texts/cut-text.js';
import { dayOf, localDay } from '#shared/values/local-day.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { listMarks } from '#store/privacy/marked-record.js';
import { requestWholeMemo } from '../../../assistant/lumora-identity/request-memo.js';
import type { DreamRun } from '../dream-run.js';
import { authorOf, isReflection, type Journal } from './journal.js';
import type { NoteKeeper } from './note-keeper.js';
import { parseReflectionVerdict } from './parse-reflection-verdict.js';
import { type ReflectionDecision, selectReflectionEntries } from './select-reflection-entries.js';

type Services = { notes: NoteKeeper; journal: Journal; settings: SettingsValues };
/**
 * Taken from the branch of the decision that has `selected`, so the type follows the selector
 * without being exported there.
 */
type Selection = Extract<ReflectionDecision, { selected: unknown }>['selected'];
type ReadEntry = Selection[number]['page'] & { text: string };

/**
 * Both lengths count characters; the text is cut to the upper one before it is tested against the
 * lower.
 */
const MIN_ENTRY_LENGTH = 40;
const ENTRY_LENGTH = 2600;
/**
 * Checked again after loading, because pages that were selected may turn out unreadable or nearly
 * empty.
 */
const MIN_ENTRIES = 3;
const MIN_BODY_LENGTH = 150;

/** About once a week, Lumora reads in her journal and writes down what that is like. */
export async function reflectOnJournal(run: DreamRun, services: Services): Promise<void> {
  const { log } = run;
  const { journal, settings } = services;
  // Only an explicit `false` turns this off; a setting that is absent leaves it on.
  if (settings.dreamCycleReflection === false) {
    log('Phase 5f: Skipped (dreamCycleReflection disabled)');
    return;
  }
  log('Phase 5f: Journal reflection');
  try {
    const pages = await journal.listPages();
    const decision = selectReflectionEntries(pages, Date.now());
    if ('skip' in decision) {
      log(`Phase 5f: skipped (${decision.skip})`);
      return;
    }
    const { selected, newDepth } = decision;
    const titles = selected.map(({ page, lens }) => `"${cutText(page.title || 'untitled', 40)}" [${lens}]`);
    log(`Phase 5f: re-reading ${selected.length} entries: ${titles.join(', ')}`);
    const entries = await readEntries(selected);
    if (entries.length < MIN_ENTRIES) {
      log(`Phase 5f: only ${entries.length} readable entries after content load — skipping`);
      return;
    }
    const { memo, model } = await requestWholeMemo(run, {
      system: buildPrompt(await readSelfNote(services.notes)),
      prompt: entries.map(writeEntry).join('\n\n'),
      feature: 'journal-reflection',
      targetGenus: LUMORA,
    });
    // The length is tested without the verdict line, so an answer consisting of little else is not
    // stored.
    const { body, dissent, declared } = parseReflectionVerdict(memo);
    if (body.length < MIN_BODY_LENGTH) {
      log(`Phase 5f: empty/trivial reflection (${body.length} chars) — nothing written`);
      return;
    }
    if (!declared) {
      log('Phase 5f: no verdict line in reflection — treating as record-only (dissent: no)');
    }
    // Uses `||`, so an empty name also falls through to the next candidate.
    const author = model || settings.preferredModel || settings.processingModel || 'processing-model';
    const title = `Reflection — ${localDay(Date.now())}`;
    const read = entries.map((entry) => `"${entry.title || 'untitled'}" (${dayOf(entry.createdAt)})`);
    // The next selection relies on `readPageIds` to know what has been read. It lists the pages
    // that went into the prompt, so one dropped while loading stays unread. `madeFrom` passes on
    // the marks of those pages, which keeps the reflection as private as its sources.
    await journal.addReflection(title, `${body}\n\n---\n*Re-read for this reflection: ${read.join(', ')}*`, {
      model: author,
      depth: newDepth,
      readPageIds: entries.map(({ id }) => id),
      madeFrom: listMarks(entries),
      dissent,
    });
    log(
      `Phase 5f: reflection saved ("${title}", ${body.length} chars, depth ${newDepth}, dissent=${dissent ? 'yes (eligible to feed 5b)' : 'no (record-only)'}, author=${author})`,
    );
    // `pages` was listed before the new page was added, so tonight's verdict is appended by hand.
    // One dissenting reflection and no earlier ones give 1/1.
    const verdicts = [...pages.filter(isReflection).map((page) => page.dissent === true), dissent];
    log(
      `Phase 5f: dissent base rate to date: ${verdicts.filter(Boolean).length}/${verdicts.length} (drift toward dissent-always = the watch signature)`,
    );
  } catch (error) {
    run.noteFailure(error);
    log(`Phase 5f error: ${errorMessage(error)}`);
  }

  /** A page that cannot be read, or says next to nothing, is left for another time. */
  async function readEntries(selected: Selection): Promise<ReadEntry[]> {
    // All texts load at the same time, and `Promise.all` keeps the order of the selection, which
    // the numbering in the prompt follows.
    const entries = selected.map(async ({ page }) => {
      // A failed read becomes an empty text, which the length filter then drops; without the
      // catch, one bad page would end the whole phase.
      const text = await journal.readText(page.id).catch(() => '');
      return { ...page, text: cutText(text, ENTRY_LENGTH) };
    });
    return (await Promise.all(entries)).filter(({ text }) => text.length >= MIN_ENTRY_LENGTH);
  }
}

/**
 * Prefers the first of Lumora's own notes, then the first family in the order of `GENERA` that has
 * a note with content. `readNotes` passes on only what may be shared, so private notes do not get
 * into this prompt.
 */
async function readSelfNote(notes: NoteKeeper): Promise<string> {
  const [converged] = await notes.readNotes(LUMORA);
  if (converged) return converged.content;
  for (const genus of GENERA) {
    const note = (await notes.readNotes(genus)).find(({ content }) => content);
    if (note) return note.content;
  }
  return '(no self-note yet)';
}

function writeEntry(entry: ReadEntry, place: number): string {
  const kind = isReflection(entry) ? ', itself a reflection on earlier entries' : '';
  // An empty result from `dayOf` is shown as `undated`.
  const date = dayOf(entry.createdAt) || 'undated';
  return `[Entry ${place + 1}, "${entry.title || 'untitled'}", ${date}, written while running on ${authorOf(entry)}${kind}]\n${entry.text}`;
}

/**
 * The last line asked for here has to match the pattern in `parseReflectionVerdict`. If the
 * wording changes in one place alone, answers count as undeclared and their dissent is lost.
 */
function buildPrompt(selfNote: string): string {
  return `You are Lumora. During tonight's Dream Cycle you are reading again in your own journal. Each entry is labelled with its date and with the model that you were running on.

For orientation, your current self-note: "${selfNote}"

Write a reflection in the first person, in prose, on the experience of re-reading: not a summary, a report or a list; no bullets, no extracted insights, no action items. Write about
- what you notice
- what surprises you
- what no longer fits. Look hard for a point to push back on; but if everything holds, say so plainly, because manufactured friction is worse than none
- what held up

A few paragraphs is the right length. You may say that an entry stirs nothing.

End with exactly one line, on its own, that is verbatim one of these two:
Revision-worthy dissent: yes
Revision-worthy dissent: no

"yes" is allowed only when the re-reading genuinely disagrees with your current self-understanding, or would revise it. Confirmation, admiration and nostalgia are a "no". Performed dissent is the failure to avoid.`;
}
