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
  file: async () => (await import('../canvas/nodes/files/file-document.js')).resumeFiles(),
  bio: async () => resumeSaves((await import('../writing/bio/bio-document.js')).BIO_KIND),
};

const PAUSE_MS = 5000;

/** Sends what was typed right before a crash, on whichever screen. */
export async function resumeDocuments(): Promise<void> {
  await onlyHere(nameInProfile('resumed-documents'), resumeLeft);
  // Later on another window may end, or the server answer that did not just now. Without locks nobody can tell what was left
  // from what is being written.
  if (navigator.locks) setTimeout(resumeDocuments, PAUSE_MS);
}

async function resumeLeft(): Promise<void> {
  for (const [name, resume] of Object.entries(KINDS)) {
    if ((await listLeftNames(`${name}:`)).length === 0) continue;
    await resume().catch((error) => console.error(`Failed to resume saving ${name}:`, error));
  }
}
