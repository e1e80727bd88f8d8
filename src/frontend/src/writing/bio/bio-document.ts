import { create } from 'zustand';
import type {
  BioChanges,
  BioRecord,
  BioRefinement,
  GeneratedBio,
  RefinedBio,
} from '../../../../shared/bios.js';
import { errorMessage } from '../../../../shared/unknown-values.js';
import { createSaveSequencer } from '../../lib/save-sequencer.js';
import { createDraftEditor } from '../state/draft-editor.js';
import { askBio, BIOS, showInList } from './bio-requests.js';

export type BioDocument = ReturnType<typeof createBioDocument>;

export type BioState = {
  /** With all that the user has changed, saved or not. */
  bio: BioRecord;
  error: string | null;
  /** Who is writing the draft anew, so that nobody else can. */
  writer: 'generate' | 'refine' | 'assistant' | null;
  saving: 'saved' | 'pending' | 'failed';
};

const FIELDS = ['title', 'preset', 'perspective', 'directive', 'sources', 'draft', 'targetWords'] as const;
const PAUSE_MS = 1000;

/** An open bio. Each has its own, so that a late answer never ends up in another bio. */
export function createBioDocument(loaded: BioRecord) {
  const state = create<BioState>(() => ({ bio: loaded, error: null, writer: null, saving: 'saved' }));
  const editor = createDraftEditor();
  const queue = createSaveSequencer();
  const path = `${BIOS}/${loaded.id}`;
  let stored = loaded;
  let saveTimer: ReturnType<typeof setTimeout> | undefined;

  /** With what was typed until now. */
  function readBio(): BioRecord {
    const { bio } = state.getState();
    const draft = editor.read() ?? bio.draft;
    if (draft === bio.draft) return bio;
    const current = { ...bio, draft };
    state.setState({ bio: current });
    return current;
  }

  const isUnsaved = () => Object.keys(findChanges(readBio(), stored)).length > 0;

  /** Shows a change at once and saves it a moment later. */
  function edit(changes: BioChanges): void {
    state.setState({ bio: { ...readBio(), ...changes }, saving: 'pending' });
    clearTimeout(saveTimer);
    saveTimer = setTimeout(save, PAUSE_MS);
  }

  /** Gives whether the server has all of it now; the screen says why not. */
  function save(): Promise<boolean> {
    clearTimeout(saveTimer);
    return queue.run(async () => {
      if (state.getState().saving === 'failed') state.setState({ error: null });
      try {
        while (isUnsaved()) {
          state.setState({ saving: 'pending' });
          const sent = readBio();
          const body = findChanges(sent, stored);
          takeStored(
            await askBio<BioRecord>(path, { failure: 'Could not save', method: 'PATCH', body }),
            sent,
          );
        }
        state.setState({ saving: 'saved' });
        return true;
      } catch (error) {
        state.setState({ saving: 'failed', error: errorMessage(error) });
        return false;
      }
    });
  }

  /** Takes over what the server has, but for what the user has changed since `sent`. */
  function takeStored(answer: BioRecord, sent: BioRecord): void {
    const changes = findChanges(readBio(), sent);
    stored = answer;
    if (changes.draft === undefined && answer.draft !== sent.draft) editor.show(answer.draft);
    state.setState({ bio: { ...answer, ...changes } });
    showInList(answer);
  }

  /** What the editor reports after a pause, and before it goes away. */
  function noteTyping(written: string): unknown {
    state.setState(({ bio }) => ({ bio: { ...bio, draft: editor.toDraft(written) } }));
    return isUnsaved() ? save() : undefined;
  }

  /** Gives whether there is a new draft. */
  async function rewrite(
    writer: 'generate' | 'refine',
    body: { instruction?: string },
    failure: string,
  ): Promise<boolean> {
    if (state.getState().writer) return false;
    state.setState({ writer, error: null });
    try {
      // The server works from what is stored.
      if (!(await save())) return false;
      const sent = readBio();
      const answer = await askBio<GeneratedBio | RefinedBio>(`${BIOS}/${writer}`, {
        failure,
        body: { id: loaded.id, ...body },
      });
      takeStored(answer.bio, sent);
      return true;
    } catch (error) {
      state.setState({ error: errorMessage(error) });
      return false;
    } finally {
      state.setState({ writer: null });
    }
  }

  /** Shows what an assistant has written. */
  async function reload(): Promise<void> {
    try {
      const sent = readBio();
      takeStored(await askBio<BioRecord>(path, { failure: 'Could not load', method: 'GET' }), sent);
    } catch (error) {
      state.setState({ error: errorMessage(error) });
    }
  }

  /** The history stays as it is. */
  async function rollBack({ before }: BioRefinement): Promise<void> {
    editor.show(before);
    edit({ draft: before });
    await save();
  }

  return {
    id: loaded.id,
    /** Parts it from the same bio as it was opened before. */
    openedAt: performance.now(),
    state,
    editor,
    readBio,
    isUnsaved,
    edit,
    noteTyping,
    save,
    generate: () => rewrite('generate', {}, 'Generate failed'),
    refine: (instruction: string) => rewrite('refine', { instruction }, 'Refine failed'),
    reload,
    rollBack,
  };
}

function findChanges(bio: BioRecord, before: BioRecord): BioChanges {
  const changed = FIELDS.filter((field) => JSON.stringify(bio[field]) !== JSON.stringify(before[field]));
  return Object.fromEntries(changed.map((field) => [field, bio[field]]));
}
