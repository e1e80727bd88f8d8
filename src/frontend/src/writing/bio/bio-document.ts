/*
 * Ties a bio to the shared text-document code: how it is loaded, saved as a patch of what changed,
 * created anew and rewritten by the server. A rewrite first saves pending edits, runs as a named
 * errand, and then has its answer adopted into the text and shown in the list. The `writer` in the
 * small store is the lock: while it is set, no second rewrite starts on this document. Joining
 * watches the errand names, so a rewrite begun elsewhere takes the same path through `follow`.
 */
import { create } from 'zustand';
import type { DocumentKind } from '#lib/documents/document-kind.js';
import { findChangedFields } from '#lib/documents/item-fields.js';
import { createSaveQueue } from '#lib/documents/save-queue.js';
import type { TextDocument } from '#lib/documents/text-document.js';
import { explainFailure } from '#lib/server/explain-failure.js';
import { attempt } from '#lib/server/use-attempts.js';
import { confirm } from '#lib/window/confirm.js';
import { showToast } from '#lib/window/toast.js';
import { joinErrand, runErrand, stopErrand, watchErrands } from '#lib/work/errands.js';
import type {
  BioChanges,
  BioRecord,
  BioSource,
  GeneratedBio,
  HalfBio,
  RefinedBio,
} from '#shared/profile/bios.js';
import { isStopped } from '#shared/values/is-stopped.js';
import { nameBio } from './bio-options.js';
import { askBio, BIOS, showInList } from './bio-requests.js';

export type BioDocument = ReturnType<typeof createBioDocument>;

type BioState = {
  /** What went wrong with a step. */
  error: string | null;
  /** Who is writing the draft anew, so that nobody else can. */
  writer: Writer | 'assistant' | null;
};

/** The ways in which the server has it written anew. */
export const WRITERS = ['generate', 'refine'] as const;
type Writer = (typeof WRITERS)[number];
/**
 * The intersection lets `follow` read `problem` without first telling the three answers apart.
 */
type WrittenBio = (GeneratedBio | RefinedBio | HalfBio) & Pick<HalfBio, 'problem'>;

const FAILURES: Record<Writer, string> = { generate: 'Generate failed', refine: 'Refine failed' };

const NOTE_MS = 8000;

/**
 * The draft is not among them: it is saved as text together with its base, see `save`.
 */
const FIELDS = ['title', 'preset', 'perspective', 'directive', 'sources', 'targetWords'] as const;

export const BIO_KIND: DocumentKind<BioRecord> = {
  name: 'bio',
  format: 'markdown',
  readText: ({ draft }) => draft,
  withText: (bio, draft) => ({ ...bio, draft }),
  fields: FIELDS,
  titleOf: nameBio,
  addressOf: (id) => `${BIOS}/${id}`,
  queue: createSaveQueue(),
  load: (id) => askBio<BioRecord>(`${BIOS}/${id}`, { failure: 'Could not load', method: 'GET' }),
  async save(bio, stored, text) {
    // `sources` is taken out of the changes, as it would otherwise be sent whole, with the
    // switches nobody touched here.
    const { sources, ...changes } = findChangedFields(bio, stored, FIELDS);
    const body: BioChanges = {
      ...changes,
      // Another window may have switched the others.
      ...(sources && { sources: findChangedSources(bio, stored) }),
      ...(text && { draft: text.text, draftBase: text.base }),
    };
    return changeBio(bio.id, body);
  },
  // Takes two requests: the first creates the bio, the second fills in the rest under the id the
  // server gave. The former id and the refinement history are not carried over.
  async createAnew({ preset, perspective, title, directive, sources, targetWords, draft }) {
    const body = { preset, perspective, title };
    const { id } = await askBio<BioRecord>(BIOS, { failure: 'Could not save', body });
    return changeBio(id, { directive, sources, targetWords, draft });
  },
};

/**
 * The list is updated from the server's answer, not from what was sent.
 */
async function changeBio(id: string, body: BioChanges): Promise<BioRecord> {
  const request = { failure: 'Could not save', method: 'PATCH' as const, body };
  const answer = await askBio<BioRecord>(`${BIOS}/${id}`, request);
  showInList(answer);
  return answer;
}

/** What the server calls the writing of a bio, which every window can follow. */
export function nameBioErrand(id: string, writer: Writer): string {
  return `bio/${id}/${writer}`;
}

/** An open bio, and what is done with it beside writing. */
export function createBioDocument(text: TextDocument<BioRecord>) {
  const state = create<BioState>(() => ({ error: null, writer: null }));
  /** Another one takes its place without a question: the history has it. */
  let generatedDraft = '';
  let isShown = false;

  // An open editor shows the failure in place. Without one it becomes a toast, which has to name
  // the bio.
  function tellFailure(error: string): void {
    if (isShown) state.setState({ error });
    else showToast(`${text.title()}: ${error}`, NOTE_MS, 'error');
  }

  async function generate(): Promise<void> {
    const { draft, refinementHistory } = text.read();
    // A draft counts as the user's own unless it equals the one generated last through this object
    // or the result of a recorded refinement. After "A" was generated, "A" is replaced without a
    // question, while "A!" brings up the dialog.
    const isOwn = draft !== generatedDraft && !refinementHistory.some(({ after }) => after === draft);
    const isWanted =
      !draft.trim() ||
      !isOwn ||
      (await confirm({
        title: 'Replace this draft?',
        message: 'A new one is written in its place. Yours goes into the revision history.',
        confirmLabel: 'Generate',
      }));
    // Read back after the adoption, so that the next comparison is with the text as the document
    // holds it.
    if (isWanted && (await rewrite('generate', {}))) generatedDraft = text.read().draft;
  }

  const nameOf = (writer: Writer) => nameBioErrand(text.id(), writer);

  /** The server works from what is stored. */
  const rewrite = (writer: Writer, body: { instruction?: string }) =>
    follow(writer, async () => {
      // Without this the server would work from an older draft. The null makes `follow` give
      // false.
      if (!(await text.save())) return null;
      const path = `${BIOS}/${writer}`;
      return runErrand<WrittenBio>(nameOf(writer), path, { id: text.id(), ...body });
    });

  /** Gives whether there is a new draft. */
  async function follow(writer: Writer, write: () => Promise<WrittenBio | null>): Promise<boolean> {
    // There is no await between this check and the setting of `writer`, so two quick calls cannot
    // both pass.
    if (state.getState().writer) return false;
    state.setState({ writer, error: null });
    try {
      return await text.rewrite(async () => {
        const written = await write();
        if (!written) return false;
        // Comes before the list is updated, which takes what the document holds as stored.
        await text.adopt(written.bio);
        showInList(text.readStored());
        // A problem can come along with a bio: the draft is kept, the problem is told, and the
        // result still counts as a new draft.
        if (written.problem) tellFailure(written.problem);
        return true;
      });
    } catch (error) {
      // A rewrite that was stopped ends without a message.
      if (!isStopped(error)) tellFailure(explainFailure(error, FAILURES[writer]));
      return false;
    } finally {
      // Runs after failures too; otherwise the bio would stay locked.
      state.setState({ writer: null });
    }
  }

  return {
    text,
    state,
    generate,
    refine: (instruction: string) => rewrite('refine', { instruction }),
    /**
     * While an editor shows it. Finds out, too, that another window has it written anew, or this one on an earlier visit.
     * Returns how to end.
     */
    join() {
      isShown = true;
      const leave = watchErrands(WRITERS.map(nameOf), (name) => {
        // The names handed to the watcher come from WRITERS, so one of them matches. If this
        // document already follows the errand, `follow` turns it away at the lock.
        const writer = WRITERS.find((each) => nameOf(each) === name)!;
        void follow(writer, () => joinErrand<WrittenBio>(name));
      });
      // Ends the watching, not the rewrite: that goes on, and its failure is then told by toast.
      return () => {
        isShown = false;
        leave();
      };
    },
    // Both names are stopped without looking at which one is running.
    stop: () => attempt('It was not stopped', () => Promise.all(WRITERS.map(nameOf).map(stopErrand))),
  };
}

/**
 * Gives the switches that differ: if just `timeline` was turned off, `{ timeline: false }`.
 */
function findChangedSources({ sources }: BioRecord, stored: BioRecord): BioChanges['sources'] {
  return findChangedFields(sources, stored.sources, Object.keys(sources) as BioSource[]);
}
