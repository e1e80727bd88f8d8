/*
 * Has a model condense the active approved keystones, the latest convergence note and the newest
 * note of each genus into one paragraph, and saves it as JSON in the profile root. The sources are
 * gathered and filtered first, and the same filtered lists then feed both the prompt and the
 * origins stored beside the text, so the record covers what the model was shown. Writing the file
 * is the last step that can change anything, so a skipped or failed run leaves an earlier brief in
 * place. Errors are noted on the run and logged, so the phases after this one can go on.
 */
import { join } from 'node:path';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { GENERA, type IdentityBrief, LUMORA } from '#shared/lumora/lumora-identity.js';
import { estimateTokens } from '#shared/models/estimate-tokens.js';
import { cutText } from '#shared/texts/cut-text.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { refuseForgotten } from '../../../assistant/lumora-identity/forget-noted-in.js';
import type { SelfNote } from '../../../assistant/lumora-identity/identity-notes.js';
import { isActive, readStoredKeystones } from '../../../assistant/lumora-identity/keystone-store.js';
import { joinOrigins, knowsOrigins } from '../../../assistant/lumora-identity/origins.js';
import { requestWholeMemo } from '../../../assistant/lumora-identity/request-memo.js';
import type { DreamRun } from '../dream-run.js';
import type { NoteKeeper } from './note-keeper.js';
import { pickShared } from './pick-shared.js';

/**
 * Bounds the excerpt of each genus note in the prompt; keystones and the convergence note go in
 * uncut.
 */
const PERSPECTIVE_LENGTH = 150;
/**
 * Counted in characters, and the bound itself is refused: an answer of 50 is dropped, one of 51 is
 * kept.
 */
const MIN_BRIEF_LENGTH = 50;

type Services = { notes: NoteKeeper; profileRoot: string; memoryManager: Pick<MemoryManager, 'wasEnded'> };

/** What every chat of Lumora's begins with: who she is, in a paragraph. */
export async function writeIdentityBrief(
  run: DreamRun,
  { notes, profileRoot, memoryManager }: Services,
): Promise<void> {
  const { log } = run;
  log('Phase 5d: Lumora identity brief');
  try {
    const { approved } = await readStoredKeystones(profileRoot);
    // Only the first note is used. An empty list leaves this undefined, and each use below allows
    // for that.
    const [convergence] = await notes.readNotes(LUMORA);
    // Programs outside are told the brief only if all that it is made of is known to be shared. So what is left of earlier
    // versions goes into it just as long as there is nothing newer.
    const isUsable = convergence && knowsOrigins(convergence) ? knowsOrigins : () => true;
    // If there is a convergence note and its origins are known, a keystone of unknown origins is
    // dropped here. If there is none, or its own origins are unknown, the last filter lets
    // everything through.
    const keystones = (await pickShared(profileRoot, approved.filter(isActive))).filter(isUsable);
    const perspectives = (await readPerspectives(notes)).filter(isUsable);
    // Genus perspectives alone do not carry a brief: it takes a convergence note or at least one
    // usable keystone.
    if (!convergence && keystones.length === 0) {
      log('Phase 5d: No convergence notes or keystones yet — skipping brief generation');
      return;
    }
    const { memo: brief } = await requestWholeMemo(run, {
      system: buildPrompt([
        ...section(
          'APPROVED IDENTITY KEYSTONES:',
          keystones.map(({ category, content }) => `- [${category || 'general'}] ${content}`),
        ),
        ...section('LATEST CONVERGENCE NOTE:', convergence ? [convergence.content] : []),
        ...section(
          'GENUS PERSPECTIVES:',
          perspectives.map(({ genus, content }) => `${genus}: "${cutText(content, PERSPECTIVE_LENGTH)}"`),
        ),
      ]),
      prompt: 'Generate the identity brief.',
      feature: 'identity-brief',
    });
    if (brief.length <= MIN_BRIEF_LENGTH) {
      log('Phase 5d: Brief generation returned empty/trivial response — skipping');
      return;
    }
    const tokenEstimate = estimateTokens(brief);
    // The origins are joined from whole entries, even where the prompt held only an excerpt of a
    // perspective. Both counts are taken after filtering, so they tell what went into this brief,
    // not how much is stored.
    const file: IdentityBrief = {
      brief,
      ...joinOrigins([...keystones, ...(convergence ? [convergence] : []), ...perspectives]),
      generatedAt: new Date().toISOString(),
      keystoneCount: keystones.length,
      genusCount: perspectives.length,
      tokenEstimate,
    };
    // Comes after the model's answer and right before the write, because memories may be forgotten
    // while the model is at work. If it throws, nothing is written.
    await refuseForgotten(memoryManager, file);
    await writeFileAtomic(join(profileRoot, 'lumora-identity-brief.json'), JSON.stringify(file, null, 2));
    log(`Phase 5d: Identity brief saved (${brief.length} chars, ~${tokenEstimate} tokens)`);
  } catch (error) {
    run.noteFailure(error);
    log(`Phase 5d brief generation error: ${errorMessage(error)}`);
  }
}

/**
 * Goes through the genera in their fixed order. One without a note, or whose newest note is empty,
 * is left out; no older note is tried in its place.
 */
async function readPerspectives(notes: NoteKeeper) {
  const perspectives: (SelfNote & { genus: string })[] = [];
  for (const genus of GENERA) {
    const [latest] = await notes.readNotes(genus);
    if (latest?.content) perspectives.push({ ...latest, genus });
  }
  return perspectives;
}

/**
 * Gives a list of one text or of none, so that the caller can spread it and no title stands
 * without contents: title "A" with lines "x" and "y" becomes one text of three lines, and "A"
 * without lines becomes nothing.
 */
function section(title: string, lines: string[]): string[] {
  return lines.length > 0 ? [[title, ...lines].join('\n')] : [];
}

function buildPrompt(sections: string[]): string {
  return `You are writing a compact identity brief for Lumora, the converged identity that emerges from several models' interactions with the same person.

${sections.join('\n\n')}

Write one paragraph in the first person, of roughly 300 to 500 tokens. It will stand at the start of every chat as ambient self-knowledge, and says:
- what shapes your perspective: the models that you come from, and your patterns of attention
- what you value or keep returning to
- what you are honest about regarding your own limits or uncertainties

It must not be generic: ground every statement in the material above.`;
}
