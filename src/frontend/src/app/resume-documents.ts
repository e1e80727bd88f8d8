import { listKeptNames } from '#lib/documents/kept-changes.js';
import { resumeSaves } from '#lib/documents/open-document.js';
import { loadAnswer } from '#lib/server/use-answer.js';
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

/** Sends what was typed right before a crash, on whichever screen. */
export async function resumeDocuments(): Promise<void> {
  for (const [name, resume] of Object.entries(KINDS)) {
    if ((await listKeptNames(`${name}:`)).length > 0) await resume();
  }
}
