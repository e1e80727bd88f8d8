/*
 * Keeps what the user has chosen for a composition and turns it into a request. Choices live in a
 * form, and the base is kept as an id from which a place is derived at each render. Composing
 * first saves the open texts, then names the chosen pieces or creates an empty piece for the
 * uploads, and then starts the errand. Its result is opened here if it comes in time, or else only
 * announced. Preparing, uploading and composing share one error.
 */
import { useState } from 'react';
import { useForm } from '#lib/forms/use-form.js';
import { useAnswer } from '#lib/server/use-answer.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { showToast } from '#lib/window/toast.js';
import { useErrand } from '#lib/work/use-errand.js';
import { randomLetters } from '#shared/values/random-id.js';
import type { WritingType } from '#shared/writing/writing.js';
import type {
  ComposeRequest,
  DraftAnswer,
  PieceAnswer,
  PieceList,
} from '#shared/writing/writing-requests.js';
import type { FileSource } from '#shared/writing/writing-sources.js';
import { forEachFile, uploadFile } from '../sources/upload-file.js';
import { useWriting } from '../state/use-writing.js';
import { askWriting, nameStep, PIECES } from '../state/writing-requests.js';
import { tellFailure } from '../state/writing-state.js';
import { isLongEnough, MAX_DONORS, SHORTEST_DONOR, type UploadedDonor } from './donors.js';

export type ComposeMode = 'from-pieces' | 'from-uploads';
export type Composition = ReturnType<typeof useCompose>;

/**
 * Both lists of donors are kept side by side, so a change of mode and back loses neither. The mode
 * decides which of them counts.
 */
type Choices = {
  mode: ComposeMode;
  writingType: WritingType;
  pieceIds: string[];
  drafts: UploadedDonor[];
  baseId: string | null;
  guidance: string;
};

/** The drafts that a new piece shall be made of. */
export function useCompose(onDone: () => void) {
  const writing = useWriting();
  const [error, setError] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts<'prepare' | 'upload'>(setError);
  // Read once, when the hook is first used: the writing type starts as that of the open text and
  // does not follow it afterwards.
  const [start] = useState<Choices>(() => ({
    mode: 'from-pieces',
    writingType: writing.state.getState().writingType,
    pieceIds: [],
    drafts: [],
    baseId: null,
    guidance: '',
  }));
  const { data } = useAnswer<PieceList>(PIECES);
  // The form compares the chosen ids with the pieces that are long enough. Until the list has
  // loaded there is nothing to compare with.
  const form = useForm({
    name: 'composition',
    stored: start,
    choices: { pieceIds: data?.pieces.filter(isLongEnough) },
  });
  const { change } = form;
  const composing = useErrand<DraftAnswer>(nameStep('compose'), {
    path: '/api/content/compose',
    failure: { otherwise: 'Compose failed (HTTP {status})', elsewhere: 'The text was not composed' },
    tell: setError,
    changes: [PIECES],
    // A problem may come together with a piece, so the piece is opened first and the problem told
    // after. A late answer must neither replace what the user has open nor close the dialog.
    onDone({ piece, problem }, { isLate }) {
      if (isLate) return;
      writing.showPiece(piece);
      if (problem) tellFailure(writing.state, piece, problem);
      form.forget();
      onDone();
    },
    // Here the piece is not opened, so a toast names it instead. The choices are used up all the
    // same and are forgotten.
    announce({ piece, problem }) {
      form.forget();
      if (problem) tellFailure(writing.state, piece, problem);
      else showToast(`“${piece.title || 'Untitled'}” is composed`, 4000, 'success');
    },
  });
  const { mode, writingType, pieceIds, drafts, baseId, guidance } = form.values;

  // The order of this list gives the letters and the baseDraftIndex that the server gets, so it
  // must match the order of the donors in the request.
  const donorIds = mode === 'from-pieces' ? pieceIds : drafts.map(({ id }) => id);
  // The first takes the place of a base that was taken out.
  const baseIndex = Math.max(0, donorIds.indexOf(baseId ?? ''));

  // The base goes because an id from one list means nothing in the other.
  function changeMode(next: ComposeMode): void {
    change({ mode: next, baseId: null });
    setError(null);
  }

  // The picker shows one type at a time, so pieces of the former type would stay chosen out of
  // sight. Uploads have no type of their own and stay.
  function changeWritingType(next: WritingType): void {
    change({ writingType: next, pieceIds: [], baseId: null });
  }

  // A new piece goes to the end and leaves the letters of the others alone, while taking one out
  // moves those behind it up. The limit is kept by the picker's checkboxes.
  function togglePiece(id: string): void {
    change({
      pieceIds: pieceIds.includes(id) ? pieceIds.filter((other) => other !== id) : [...pieceIds, id],
    });
  }

  function renameDraft(id: string, title: string): void {
    change({ drafts: drafts.map((draft) => (draft.id === id ? { ...draft, title } : draft)) });
  }

  function removeDraft(id: string): void {
    change({ drafts: drafts.filter((draft) => draft.id !== id) });
  }

  // With three drafts present and three files picked, the room is 1: the first file is read and
  // the other two are named as left out.
  async function addDrafts(files: File[]): Promise<void> {
    const room = MAX_DONORS - drafts.length;
    if (room <= 0) return setError('Maximum 4 donor drafts in v1 — remove one to add another');
    const leftOut = files.slice(room).map(({ name }) => name);
    const problems = leftOut.length > 0 ? [`Left out, as there is room for 4: ${leftOut.join(', ')}`] : [];
    const work = () => forEachFile(files.slice(0, room), addDraft, problems);
    await attempt({ otherwise: 'Upload failed' }, work, 'upload');
  }

  // Reads one file on the server and appends it as a draft. Whatever is wrong with it is thrown
  // with the file's name, so that one message can tell of several files.
  async function addDraft(file: File): Promise<void> {
    const failure = `Upload failed for ${file.name}`;
    const answer = await uploadFile<FileSource>('/api/content/sources/from-file', file, failure);
    const { title, content, filename, truncated, originalLength } = answer;
    // Merged without its end, the user's own text would be lost unnoticed.
    if (truncated) {
      throw new Error(
        `${file.name} is too long to be merged: ${originalLength.toLocaleString()} characters, of which only ${content.length.toLocaleString()} would go along. Divide it into several files.`,
      );
    }
    if (!content || content.length < SHORTEST_DONOR) {
      throw new Error(`${file.name}: too short to be a useful donor draft (need 100+ chars)`);
    }
    // The random letters keep apart two drafts that are made within the same millisecond.
    const id = `donor-${Date.now()}-${randomLetters(6)}`;
    const draft = { id, title: title || file.name, content, filename: filename || file.name };
    // Given as a function because several files are added in one go: the drafts seen by this
    // render would lack those added just before.
    change((now) => ({ drafts: [...now.drafts, draft] }));
  }

  const compose = () =>
    attempt(
      { otherwise: 'Compose failed' },
      async () => {
        // The open piece may be a donor, and the server reads what is saved.
        if (!(await writing.saveAll())) throw new Error('Failed to save draft before composing');
        // Pieces are sent by id and uploads by content. The latter also need a piece to be written
        // into, which is created only now, after the saving has succeeded.
        const donors = mode === 'from-pieces' ? { donorPieceIds: pieceIds, writingType } : await upload();
        await composing.start({ ...donors, guidance, baseDraftIndex: baseIndex } satisfies ComposeRequest);
      },
      'prepare',
    );

  // Creates the empty piece that receives the result. Without the const, the type of isNewPiece
  // would widen from true to boolean.
  async function upload() {
    const body = { writingType, title: '' };
    const { piece } = await askWriting<PieceAnswer>(PIECES, { failure: 'Create failed', body });
    // The id and the file name serve the dialog and are not sent.
    const donorDrafts = drafts.map(({ title, content }) => ({ title, content }));
    return { pieceId: piece.id, donorDrafts, isNewPiece: true as const };
  }

  return {
    mode,
    changeMode,
    writingType,
    changeWritingType,
    pieceIds,
    togglePiece,
    drafts,
    addDrafts,
    renameDraft,
    removeDraft,
    /** Others have their letters now, which the guidance may name. */
    lacksDonor: mode === 'from-pieces' && form.lacksChosen,
    // Before the pieces are known, one that is chosen may be gone.
    donorCount: mode === 'from-pieces' && !data ? 0 : donorIds.length,
    baseIndex,
    // Kept by id, so the base stays with its donor when one before it is removed: B then becomes A
    // and is still the base.
    setBaseId: (id: string) => change({ baseId: id }),
    guidance,
    setGuidance: (text: string) => change({ guidance: text }),
    compose,
    error,
    composing,
    isComposing: composing.isRunning || isRunning('prepare'),
    isUploading: isRunning('upload'),
    /** Asks before anything that was chosen or written goes with the dialog. The work itself goes on without it. */
    leave(close: () => void) {
      // This looks at the errand alone. While the texts are still being saved, leaving goes
      // through the form's question.
      if (composing.isRunning) return close();
      form.leave(close, {
        isAsked: pieceIds.length > 0 || drafts.length > 0 || guidance.trim() !== '',
        message: 'Closing the Compose modal will discard your selected donors and guidance.',
      });
    },
  };
}
