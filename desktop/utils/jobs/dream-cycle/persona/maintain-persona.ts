/*
 * Runs the persona phase of a dream cycle in a fixed order: genus notes, convergence note,
 * keystone mining, keystone upkeep, identity brief, reflection on the journal. The steps share one
 * set of services and pass results on mainly through what they store in the profile root, which is
 * why the order matters. Checkpoints stand between the steps, and the names of newly written notes
 * are collected along the way as the result.
 */
import { dirname } from 'node:path';
import { GENERA, LUMORA } from '#shared/lumora/lumora-identity.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { runAs } from '#store/privacy/audience.js';
import type { DreamRun, DreamServices } from '../dream-run.js';
import { writeConvergenceNote } from './convergence.js';
import { writeGenusNotes } from './genus-notes.js';
import { writeIdentityBrief } from './identity-brief.js';
import { openJournal } from './journal.js';
import { tendKeystones } from './keystone-upkeep.js';
import { mineKeystones } from './mine-keystones.js';
import { createNoteKeeper } from './note-keeper.js';
import { reflectOnJournal } from './reflect-on-journal.js';

/** Lumora looks at who she is. Fails only when it is cancelled; answers in whose names new notes were written. */
export async function maintainPersona(run: DreamRun, services: DreamServices): Promise<string[]> {
  const { log, options } = run;
  const written: string[] = [];
  log('Phase 5: Per-genus self-note generation');
  // Left before any service is touched, so a dry run reads and writes nothing here.
  if (options.isDryRun) {
    log('Phase 5: Skipped (dry run)');
    return written;
  }
  const { memoryManager, settingsManager } = services;
  const { memoryPath } = services.resolvedPaths;
  if (!memoryPath) {
    log('Self-note: profile root not resolved, skipping');
    return written;
  }
  try {
    const profileRoot = dirname(memoryPath);
    const notes = createNoteKeeper(run, profileRoot, memoryManager);
    const settings = settingsManager.getSettings();
    const shared = { notes, journal: openJournal(services), profileRoot, settings, memoryManager };
    // Damage to the notes file holds back only the writing of notes; mining, upkeep, brief and
    // reflection are still called.
    if (await notes.isLost()) {
      log('Self-note: self-notes.json is damaged and was left as it is — no new notes');
    } else {
      // Her notes become her brief, which programs outside read.
      const memories = await runAs('outside', () => memoryManager.getMemories());
      // The list is filled as each step succeeds, so notes written before a later failure are
      // still reported.
      written.push(...(await writeGenusNotes({ ...run, memories }, shared)));
      if (await writeConvergenceNote(run, shared)) written.push(LUMORA);
      await notes.completeFile(GENERA);
      log(`Self-notes file saved: ${written.length} new notes [${written.join(', ') || 'none'}]`);
    }
    await run.checkpoint();
    await mineKeystones(run, shared);
    await run.checkpoint();
    await tendKeystones(run, shared);
    await run.checkpoint();
    // After the keystones, so that it tells of tonight's changes.
    await writeIdentityBrief(run, shared);
    await run.checkpoint();
    await reflectOnJournal(run, shared);
  } catch (error) {
    // Cancellation lands in this catch like any other error. Throwing again here lets it reach the
    // caller, while every other error is only logged.
    run.signal.throwIfAborted();
    log(`Self-note phase error: ${errorMessage(error)}`);
  }
  return written;
}
