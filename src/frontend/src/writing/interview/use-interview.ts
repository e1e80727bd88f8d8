/*
 * Holds the state and actions of a question-and-answer dialog that ends in a new press release.
 * One form object carries the input; the actions read it from the current render and write through
 * change. Questions come from a long-running errand that needs a profile and a brief, and its
 * answer is merged into the questions at hand. Creating the release then turns the answers into
 * quotations, stores the piece in two requests, shows it and calls onDone. Failures of both paths
 * land in the same error state.
 */
import { useState } from 'react';
import { useForm } from '#lib/forms/use-form.js';
import { useAnswer } from '#lib/server/use-answer.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { useErrand } from '#lib/work/use-errand.js';
import type { PressProfile, SourceItem } from '#shared/writing/writing.js';
import type {
  PieceAnswer,
  PieceChanges,
  PressProfileList,
  QuestionsAnswer,
  QuestionsRequest,
} from '#shared/writing/writing-requests.js';
import { PRESS_PROFILES } from '../press/press-profile-form.js';
import { useWriting } from '../state/use-writing.js';
import { reloadPieceList } from '../state/writing.js';
import { askWriting, nameStep, PIECES } from '../state/writing-requests.js';
import {
  type AskedQuestion,
  buildQuotationsFromAnswers,
  isAnswered,
  replaceQuestions,
  type Speaker,
} from './questions.js';

export type Interview = ReturnType<typeof useInterview>;

const QUESTION_COUNT = 4;
const RELEASE_LENGTH = 450;

/**
 * What the form starts from. Its type also describes the state that holdsInput checks, so a field
 * added here needs a decision there on whether it counts as input.
 */
const EMPTY = {
  pressProfileId: '',
  brief: '',
  releaseDate: '',
  embargoUntil: '',
  speaker: { name: '', role: '' } as Speaker,
  sources: [] as SourceItem[],
  questions: [] as AskedQuestion[],
  /** The place of the question on the card. */
  current: 0,
};

/** A press release that begins with the answers of whoever shall be quoted in it. */
export function useInterview(onDone: () => void) {
  const writing = useWriting();
  const { data: profileList, error: profilesError } = useAnswer<PressProfileList>(PRESS_PROFILES);
  const [error, setError] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts<'create' | 'source'>(setError);
  const form = useForm({
    name: 'interview',
    stored: EMPTY,
    choices: { pressProfileId: profileList?.profiles },
  });
  const { values: state, change } = form;
  const { pressProfileId, brief, speaker, sources, questions } = state;
  const generation = useErrand<QuestionsAnswer>(nameStep('qa/generate-questions'), {
    path: '/api/content/qa/generate-questions',
    failure: {
      otherwise: 'Question generation failed (HTTP {status})',
      elsewhere: 'No questions for your text were written',
    },
    tell: setError,
    // Merges into the questions as they stand when the answer arrives, not as they were at the
    // start of the errand. The card returns to place 0 because the old place may not exist in the
    // new list.
    onDone: (answer) =>
      change((now) => ({ questions: replaceQuestions(answer.questions ?? [], now.questions), current: 0 })),
  });

  /** The speaker is the profile's media contact, unless the user has named somebody else. */
  function chooseProfile(profile: PressProfile | undefined): void {
    // The contact of the profile chosen until now. It has to be looked up by the old id, to tell a
    // name that was filled in from one that was typed.
    const before = profileList?.profiles.find(({ id }) => id === pressProfileId)?.mediaContact;
    const contact = profile?.mediaContact;
    // Decides for each field on its own. If the old contact was "Ann" and the field still says
    // "Ann", or is blank, the new contact's value goes in; a typed "Bob" stays. A typed name can
    // so stand beside the new contact's role. Without a contact the field becomes empty.
    const pick = (field: keyof Speaker) =>
      speaker[field].trim() && speaker[field] !== before?.[field] ? speaker[field] : (contact?.[field] ?? '');
    change({ pressProfileId: profile?.id ?? '', speaker: { name: pick('name'), role: pick('role') } });
  }

  // The position is an index into questions; one outside the list changes nothing. The other
  // questions keep their identity.
  function changeQuestion(position: number, changes: Partial<AskedQuestion>): void {
    change((before) => ({
      questions: before.questions.map((question, index) =>
        index === position ? { ...question, ...changes } : question,
      ),
    }));
  }

  async function generateQuestions(): Promise<void> {
    if (!pressProfileId) return setError('Pick a Press Profile to ground the questions');
    if (!brief.trim()) {
      return setError('Describe what the press release is about so the questions are relevant');
    }
    // The texts of the questions at hand go along as previousQuestions, whether answered or not. A
    // source without a sourceUrl is sent with null.
    await generation.start({
      writingType: 'press_release',
      pressProfileId,
      brief: brief.trim(),
      spokesperson: { name: speaker.name.trim(), role: speaker.role.trim() },
      count: QUESTION_COUNT,
      previousQuestions: questions.map(({ text }) => text),
      sources: sources.map(({ label, content, sourceUrl = null }) => ({ label, content, sourceUrl })),
    } satisfies QuestionsRequest);
  }

  async function createPressRelease(): Promise<void> {
    // Throws where generateQuestions sets the error itself, because this runs inside form.save and
    // attempt: the failure has to reach them so that isCreated comes out false and the dialog
    // stays open.
    const work = async () => {
      if (!questions.some(isAnswered)) {
        throw new Error(
          "Answer at least one question (or skip ones that don't fit) before creating the piece",
        );
      }
      // The piece is created first, with just its brief, since the second request needs the new id
      // in its path. That one attaches the profile, quotations, sources and dates.
      const { piece } = await askWriting<PieceAnswer>(PIECES, {
        failure: 'Create failed',
        body: {
          writingType: 'press_release',
          title: '',
          brief: { angleNotes: brief.trim(), targetLength: RELEASE_LENGTH, audience: '' },
        },
      });
      const { releaseDate, embargoUntil } = state;
      const quotationsList = buildQuotationsFromAnswers(questions, speaker);
      const filled = await askWriting<PieceAnswer>(`${PIECES}/${piece.id}`, {
        failure: 'Attach failed',
        method: 'PATCH',
        body: { pressProfileId, quotationsList, sources, releaseDate, embargoUntil } satisfies PieceChanges,
      });
      // Shows the piece from the second answer, which was given after the quotations and sources
      // were attached. onDone waits for this and for the list.
      await writing.showPiece(filled.piece);
      await reloadPieceList();
    };
    const isCreated = await attempt(
      { otherwise: 'Failed to create piece from Q&A' },
      () => form.save(work),
      'create',
    );
    if (isCreated) onDone();
  }

  /** The newest come first. */
  function addSource(source: SourceItem): void {
    change((before) => ({ sources: [source, ...before.sources] }));
  }

  /** Nobody would know what the questions are about. */
  const giveUp = (close: () => void) => () => {
    // The stop is not awaited, so the dialog closes at once.
    if (generation.isRunning) void generation.stop();
    close();
  };

  return {
    ...state,
    change,
    profiles: profileList?.profiles ?? null,
    profilesError,
    chooseProfile,
    changeQuestion,
    generateQuestions,
    createPressRelease,
    addSource,
    /** For sources that take a while. */
    attemptSource: (otherwise: string, work: () => Promise<unknown>) =>
      attempt({ otherwise }, work, 'source'),
    error,
    generation,
    isGenerating: generation.isRunning,
    isCreating: isRunning('create'),
    isAddingSource: isRunning('source'),
    isReady: pressProfileId !== '' && brief.trim() !== '',
    /** Asks before anything that was answered goes with the dialog. */
    leave: (close: () => void) =>
      form.leave(giveUp(close), {
        isAsked: holdsInput(state),
        message: "Closing the Q&A modal will discard your brief, sources, and any answers you've typed.",
      }),
  };
}

/**
 * A chosen profile is enough to count as input, while spaces alone are not. Questions that were
 * neither answered nor skipped do not count by themselves.
 */
function holdsInput(state: typeof EMPTY): boolean {
  const { pressProfileId, brief, releaseDate, embargoUntil, speaker, sources, questions } = state;
  const texts = [pressProfileId, brief, releaseDate, embargoUntil, speaker.name, speaker.role];
  return (
    texts.some((text) => text.trim()) ||
    sources.length > 0 ||
    questions.some(({ answer, isSkipped }) => isSkipped || answer.trim())
  );
}
