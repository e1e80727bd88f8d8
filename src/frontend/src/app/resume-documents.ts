import { listLeftNames } from '#lib/documents/kept-changes.js';
import { resumeSaves } from '#lib/documents/open-document.js';
import { loadAnswer } from '#lib/server/use-answer.js';
import { nameInProfile } from '#lib/window/window-profile.js';
import { onlyHere } from '#lib/work/only-here.js';
import type { ActiveProfile } from '#shared/profile/user-profile.js';

/** The screens' own code is only loaded where there is something to save. */
const KINDS = {
  notebook: async () => {
    const { id } = await loadAnswer<ActiveProfile>('/api/active-profile');
    return resumeSaves((await import('../notebook/page-document.js')).pageKindOf(id));
  },
  piece: async () => resumeSaves((await import('../writing/state/piece-document.js')).PIECE_KIND),
  bio: async () => resumeSaves((await import('../writing/bio/bio-document.js')).BIO_KIND),
};
/** Not saved until the user says so, which they can where it is open. */
const SAVED_BY_HAND = {
  file: async () => (await import('../canvas/nodes/files/file-document.js')).resumeFiles(),
};

const PAUSE_MS = 5000;

/** Sends what was typed right before a crash, on whichever screen. */
export async function resumeDocuments(): Promise<void> {
  await resumeLeft({ ...KINDS, ...SAVED_BY_HAND });
  // Without locks, nobody can tell what was left from what is being written in another window.
  if (navigator.locks) setTimeout(lookAgain, PAUSE_MS);
}

/** Another window may have ended since, or the server answer that did not before. */
async function lookAgain(): Promise<void> {
  await onlyHere(nameInProfile('resumed-documents'), () => resumeLeft(KINDS));
  setTimeout(lookAgain, PAUSE_MS);
}

async function resumeLeft(kinds: Record<string, () => Promise<unknown>>): Promise<void> {
  for (const [name, resume] of Object.entries(kinds)) {
    if ((await listLeftNames(`${name}:`)).length === 0) continue;
    await resume().catch((error) => console.error(`Failed to resume saving ${name}:`, error));
  }
}
